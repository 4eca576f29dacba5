import type { Asker } from "./currentCaller";
import { Turns } from "./FairQueue";

/**
 * A fair queue for each network, for work that waits for something else, such as the database. In one common
 * queue, a caller who waits there behind a thousand queries of its own would hold a slot that all others
 * need.
 */
export class TurnsByNetwork {
  private readonly byNetwork = new Map<unknown, { turns: Turns; count: number }>();

  constructor(private readonly atOnce: number) {}

  async take<Result>(who: Asker, work: () => Promise<Result>): Promise<Result> {
    const { network } = who;
    const own = this.byNetwork.get(network) ?? { turns: new Turns(this.atOnce), count: 0 };
    this.byNetwork.set(network, own);
    own.count += 1;
    try {
      return await own.turns.take(who, work);
    } finally {
      own.count -= 1;
      if (own.count === 0) this.byNetwork.delete(network);
    }
  }

  /** How many of the same network would be served before a new request of this caller. */
  before(who: Asker): number {
    return this.byNetwork.get(who.network)?.turns.before(who) ?? 0;
  }
}
