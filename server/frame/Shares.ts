import { crowded } from "./Refusal";

interface Part {
  readonly amount: number;
  readonly giveUp?: () => void;
}

/** Something that there is only so much of at once. Nobody gets more than a share, or one could take it from all others. */
export class Shares {
  /** The oldest first. */
  private readonly byOwner = new Map<unknown, Set<Part>>();

  constructor(private readonly limits: { share: number; whole?: number }) {}

  /**
   * Gives the way to return it. Fails where nothing is left, unless somebody has more than whoever asks, and can give up what
   * they have had longest.
   */
  take(owner: unknown, amount = 1, giveUp?: () => void): () => void {
    const { share, whole = Number.POSITIVE_INFINITY } = this.limits;
    const own = this.amountOf(owner) + amount;
    if (own > share) throw crowded();
    while (this.taken + amount > whole) {
      const owners = [...this.byOwner.keys()];
      const most = owners.reduce((one, other) => (this.amountOf(other) > this.amountOf(one) ? other : one));
      const [oldest] = this.byOwner.get(most)!;
      if (this.amountOf(most) <= own || !oldest?.giveUp) throw crowded();
      this.release(most, oldest);
      oldest.giveUp();
    }
    const part = { amount, giveUp };
    this.byOwner.set(owner, (this.byOwner.get(owner) ?? new Set()).add(part));
    return () => this.release(owner, part);
  }

  private get taken(): number {
    return [...this.byOwner.keys()].reduce((sum: number, owner) => sum + this.amountOf(owner), 0);
  }

  private amountOf(owner: unknown): number {
    return [...(this.byOwner.get(owner) ?? [])].reduce((sum, { amount }) => sum + amount, 0);
  }

  private release(owner: unknown, part: Part) {
    const parts = this.byOwner.get(owner);
    parts?.delete(part);
    if (parts?.size === 0) this.byOwner.delete(owner);
  }
}
