import { crowded } from "./Refusal";

/** Something that there is only so much of at once. Nobody gets more than a share, or one could take it from all others. */
export class Shares {
  private taken = 0;
  private readonly byOwner = new Map<unknown, number>();

  constructor(private readonly limits: { share: number; whole?: number }) {}

  /** Gives the way to return it. Fails where nothing is left. */
  take(owner: unknown, amount = 1): () => void {
    const { share, whole = Number.POSITIVE_INFINITY } = this.limits;
    const own = (this.byOwner.get(owner) ?? 0) + amount;
    if (own > share || this.taken + amount > whole) throw crowded();
    this.taken += amount;
    this.byOwner.set(owner, own);
    return () => {
      this.taken -= amount;
      const left = this.byOwner.get(owner)! - amount;
      if (left > 0) this.byOwner.set(owner, left);
      else this.byOwner.delete(owner);
    };
  }
}
