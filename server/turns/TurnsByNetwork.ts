import { Turns } from "./Turns";
import type { Asker } from "./whoAsks";

/**
 * Turns for work that waits for something else on its way, such as the database: each network has its own. If they were shared,
 * whoever waits there behind a thousand requests of their own would keep all others waiting here.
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

  /** How many of the network have their turn before this caller, who comes now. */
  before(who: Asker): number {
    return this.byNetwork.get(who.network)?.turns.before(who) ?? 0;
  }
}
