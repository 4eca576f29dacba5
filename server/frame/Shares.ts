import { crowded } from "./Refusal";

/** Something that takes its time to come. */
export interface Arrival {
  /** Nobody can tell at first. */
  isLate(): boolean | undefined;
  giveUp(): void;
}

interface Part {
  readonly owner: unknown;
  readonly amount: number;
  readonly arrival: Arrival | undefined;
}

/** Something that there is only so much of at once. Nobody gets more than a share, or one could take it from all others. */
export class Shares {
  /** The oldest first. */
  private readonly parts = new Set<Part>();

  constructor(private readonly limits: { share: number; whole?: number }) {}

  /** Gives the way to return it. Fails where nothing is left and nobody has to give way. */
  take(owner: unknown, amount = 1, arrival?: Arrival): () => void {
    const { share, whole = Number.POSITIVE_INFINITY } = this.limits;
    const own = this.amountOf(owner) + amount;
    if (own > share) throw crowded();
    while (this.amountOf() + amount > whole) {
      const next = this.nextToGiveWay(own);
      if (!next) throw crowded();
      this.parts.delete(next);
      next.arrival!.giveUp();
    }
    const part = { owner, amount, arrival };
    this.parts.add(part);
    return () => this.parts.delete(part);
  }

  /** What is late; or else what has just begun, of somebody with more than whoever asks. */
  private nextToGiveWay(asked: number): Part | undefined {
    const coming = [...this.parts].filter(({ arrival }) => arrival);
    return (
      coming.find(({ arrival }) => arrival!.isLate()) ??
      coming.find(({ owner, arrival }) => arrival!.isLate() === undefined && this.amountOf(owner) > asked)
    );
  }

  /** Of one owner, or of all. */
  private amountOf(owner?: unknown): number {
    let sum = 0;
    for (const part of this.parts) if (owner === undefined || part.owner === owner) sum += part.amount;
    return sum;
  }
}
