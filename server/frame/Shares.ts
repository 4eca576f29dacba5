import { type Asker, isOnePerson } from "../turns/whoAsks";
import { crowded } from "./Refusal";

/** Something that takes its time to come. */
export interface Arrival {
  /** Nobody can tell at first. */
  isLate(): boolean | undefined;
  giveUp(): void;
}

interface Part {
  readonly owner: unknown;
  readonly network: unknown;
  readonly amount: number;
  readonly arrival: Arrival | undefined;
}

/** Something that there is only so much of at once. Nobody gets more than a share, or one could take it from all others. */
export class Shares {
  /** The oldest first. */
  private readonly parts = new Set<Part>();

  constructor(
    /** `network` is for all accounts of one together: a stranger can have hundreds. */
    private readonly limits: { share: number; network?: number; whole?: number },
    /** What somebody hears for whom nothing is left. Without it, the app asks again by itself. */
    private readonly refusal = crowded,
  ) {}

  /** Gives the way to return it. Fails where nothing is left and nobody has to give way. */
  take(who: Asker, amount = 1, arrival?: Arrival): () => void {
    const { caller: owner, network } = who;
    const { share, whole = Number.POSITIVE_INFINITY, network: mostOfNetwork = whole } = this.limits;
    const own = this.amountOf({ owner }) + amount;
    if (own > share && isOnePerson(who)) throw this.refusal();
    this.makeRoom(own, { network }, mostOfNetwork - amount);
    this.makeRoom(own, {}, whole - amount);
    const part = { owner, network, amount, arrival };
    this.parts.add(part);
    return () => this.parts.delete(part);
  }

  private makeRoom(asked: number, among: { network?: unknown }, most: number) {
    while (this.amountOf(among) > most) {
      const next = this.nextToGiveWay(asked, among);
      if (!next) throw this.refusal();
      this.parts.delete(next);
      next.arrival!.giveUp();
    }
  }

  /** What is late; or else what has just begun, of somebody with more than whoever asks. */
  private nextToGiveWay(asked: number, { network }: { network?: unknown }): Part | undefined {
    const coming = [...this.parts].filter(
      (part) => part.arrival && (network ?? part.network) === part.network,
    );
    return (
      coming.find(({ arrival }) => arrival!.isLate()) ??
      coming.find(({ owner, arrival }) => arrival!.isLate() === undefined && this.amountOf({ owner }) > asked)
    );
  }

  /** Of one owner, of one network, or of all. */
  private amountOf({ owner, network }: { owner?: unknown; network?: unknown }): number {
    let sum = 0;
    for (const part of this.parts)
      if ((owner ?? part.owner) === part.owner && (network ?? part.network) === part.network)
        sum += part.amount;
    return sum;
  }
}
