import type { CallerKey } from "./currentCaller";

type Start = () => void;

/** How many are served before a new entry in a queue of length `own`, if the queues take turns. */
const aheadOf = (own: number, others: readonly number[]) =>
  others.reduce((sum, length) => sum + Math.min(length, own + 1), own);

/**
 * A fair queue with a concurrency limit (a semaphore): round-robin over networks, then over the callers of
 * each. One caller cannot starve the others, not even with hundreds of accounts.
 */
export class FairQueue {
  /** By network, then by caller, in the order in which they are served next. */
  private readonly waiting = new Map<unknown, Map<unknown, readonly Start[]>>();
  private running = 0;

  constructor(private readonly atOnce: number) {}

  async run<Result>(caller: CallerKey, work: () => Promise<Result>): Promise<Result> {
    await this.acquire(caller);
    try {
      return await work();
    } finally {
      this.release();
    }
  }

  /** Waits for a free slot. Call `release` afterwards. Rejects if `signal` aborts the wait. */
  async acquire({ caller, network }: CallerKey, signal?: AbortSignal): Promise<void> {
    if (this.running < this.atOnce) {
      this.running += 1;
      return;
    }
    const ownQueue = () => this.waiting.get(network)?.get(caller) ?? [];
    await new Promise<void>((start, reject) => {
      this.setQueue(network, caller, [...ownQueue(), start]);
      signal?.addEventListener("abort", () => {
        this.setQueue(
          network,
          caller,
          ownQueue().filter((each) => each !== start),
        );
        reject(signal.reason);
      });
    });
  }

  /** Releases a slot, or passes it on to the next caller. */
  release() {
    for (const [network, callers] of this.waiting) {
      for (const [caller, [start, ...others]] of callers) {
        // The network moves to the end of the order, and the caller to the end of its network.
        callers.delete(caller);
        this.waiting.delete(network);
        if (callers.size > 0) this.waiting.set(network, callers);
        this.setQueue(network, caller, others);
        return start!();
      }
    }
    this.running -= 1;
  }

  /** Whether any other caller is waiting. */
  hasOthersWaiting({ caller }: CallerKey): boolean {
    return [...this.waiting.values()].some((callers) => callers.size > (callers.has(caller) ? 1 : 0));
  }

  /** How many would be served before a new request of this caller. */
  countAhead({ caller, network }: CallerKey): number {
    const inNetwork = new Map(this.waiting.get(network));
    const own = inNetwork.get(caller)?.length ?? 0;
    inNetwork.delete(caller);
    const lengthOf = (callers: ReadonlyMap<unknown, readonly Start[]>) =>
      [...callers.values()].map(({ length }) => length);
    const others = [...this.waiting].flatMap(([each, callers]) =>
      each === network ? [] : lengthOf(callers).reduce((sum, length) => sum + length, 0),
    );
    return aheadOf(aheadOf(own, lengthOf(inNetwork)), others);
  }

  private setQueue(network: unknown, caller: unknown, queue: readonly Start[]) {
    const callers = this.waiting.get(network) ?? new Map<unknown, readonly Start[]>();
    if (queue.length > 0) callers.set(caller, queue);
    else callers.delete(caller);
    if (callers.size > 0) this.waiting.set(network, callers);
    else this.waiting.delete(network);
  }
}
