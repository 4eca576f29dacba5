import { type CallerKey, isOnePerson } from "../queue/currentCaller";
import { serverBusy } from "./Refusal";

/** The body of an upload that is still arriving. */
export interface IncomingBody {
  /** `undefined` while it is too early to tell. */
  isTooSlow(): boolean | undefined;
  abort(): void;
}

interface Allocation {
  readonly owner: unknown;
  readonly network: unknown;
  readonly amount: number;
  readonly body: IncomingBody | undefined;
}

/**
 * Limits how much of a resource each caller, each network and the whole server use at once, so that one
 * caller cannot exhaust it.
 */
export class ConcurrencyLimit {
  /** Oldest first. */
  private readonly allocations = new Set<Allocation>();

  constructor(
    /**
     * `perCaller` only applies to accounts. `perNetwork` limits all callers of a network together: an attacker
     * can create hundreds of accounts.
     */
    private readonly limits: { perCaller: number; perNetwork?: number; total?: number },
    /** The error at the limit. By default a 503, after which the app retries. */
    private readonly refusal = serverBusy,
  ) {}

  /**
   * Reserves an amount and returns the function that releases it. At the limit of the network or server,
   * uploads that are slow or of a greedier caller are aborted to make room. Throws if there are none.
   */
  acquire(key: CallerKey, amount = 1, body?: IncomingBody): () => void {
    const { caller: owner, network } = key;
    const { perCaller, total = Number.POSITIVE_INFINITY, perNetwork: maxOfNetwork = total } = this.limits;
    const ownAmount = this.amountOf({ owner }) + amount;
    if (ownAmount > perCaller && isOnePerson(key)) throw this.refusal();
    this.makeRoom(ownAmount, { network }, maxOfNetwork - amount);
    this.makeRoom(ownAmount, {}, total - amount);
    const allocation = { owner, network, amount, body };
    this.allocations.add(allocation);
    return () => this.allocations.delete(allocation);
  }

  private makeRoom(ownAmount: number, among: { network?: unknown }, max: number) {
    while (this.amountOf(among) > max) {
      const upload = this.findUploadToAbort(ownAmount, among);
      if (!upload) throw this.refusal();
      this.allocations.delete(upload);
      upload.body!.abort();
    }
  }

  /** The first slow upload, or else one that has just begun and whose owner uses more than `ownAmount`. */
  private findUploadToAbort(ownAmount: number, { network }: { network?: unknown }): Allocation | undefined {
    const uploads = [...this.allocations].filter(
      (allocation) => allocation.body && (network ?? allocation.network) === allocation.network,
    );
    return (
      uploads.find(({ body }) => body!.isTooSlow()) ??
      uploads.find(
        ({ owner, body }) => body!.isTooSlow() === undefined && this.amountOf({ owner }) > ownAmount,
      )
    );
  }

  /** The sum for one owner, one network, or all. */
  private amountOf({ owner, network }: { owner?: unknown; network?: unknown }): number {
    let sum = 0;
    for (const allocation of this.allocations)
      if (
        (owner ?? allocation.owner) === allocation.owner &&
        (network ?? allocation.network) === allocation.network
      )
        sum += allocation.amount;
    return sum;
  }
}
