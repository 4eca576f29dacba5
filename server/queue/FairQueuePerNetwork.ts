import type { CallerKey } from "./currentCaller";
import { FairQueue } from "./FairQueue";

/**
 * A fair queue for each network, for work that waits for something else, such as the database. In one common
 * queue, a caller who waits there behind a thousand queries of its own would hold a slot that all others
 * need.
 */
export class FairQueuePerNetwork {
  private readonly byNetwork = new Map<unknown, { queue: FairQueue; count: number }>();

  constructor(private readonly atOnce: number) {}

  async run<Result>(caller: CallerKey, work: () => Promise<Result>): Promise<Result> {
    const { network } = caller;
    const own = this.byNetwork.get(network) ?? { queue: new FairQueue(this.atOnce), count: 0 };
    this.byNetwork.set(network, own);
    own.count += 1;
    try {
      return await own.queue.run(caller, work);
    } finally {
      own.count -= 1;
      if (own.count === 0) this.byNetwork.delete(network);
    }
  }

  /** How many of the same network would be served before a new request of this caller. */
  countAhead(caller: CallerKey): number {
    return this.byNetwork.get(caller.network)?.queue.countAhead(caller) ?? 0;
  }
}
