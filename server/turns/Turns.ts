import type { Asker } from "./whoAsks";

type Begin = () => void;

/** How many come before the next one of a line that is `own` long, when the others take turns with it. */
const countBefore = (own: number, others: readonly number[]) =>
  others.reduce((sum, length) => sum + Math.min(length, own + 1), own);

/**
 * Work that not all can have done at once. Networks take turns, and within each of them its callers: nobody waits for all that
 * somebody else has asked for, with however many accounts.
 */
export class Turns {
  /** By network, then by caller. Who has waited longest for a turn comes first. */
  private readonly waiting = new Map<unknown, Map<unknown, readonly Begin[]>>();
  private running = 0;

  constructor(private readonly atOnce: number) {}

  async take<Result>(who: Asker, work: () => Promise<Result>): Promise<Result> {
    await this.begin(who);
    try {
      return await work();
    } finally {
      this.end();
    }
  }

  /** Waits for a turn. Whoever gets one has to `end` it. Fails where the `signal` ends the wait. */
  async begin({ caller, network }: Asker, signal?: AbortSignal): Promise<void> {
    if (this.running < this.atOnce) {
      this.running += 1;
      return;
    }
    const ownLine = () => this.waiting.get(network)?.get(caller) ?? [];
    await new Promise<void>((begin, leave) => {
      this.keep(network, caller, [...ownLine(), begin]);
      signal?.addEventListener("abort", () => {
        this.keep(
          network,
          caller,
          ownLine().filter((each) => each !== begin),
        );
        leave(signal.reason);
      });
    });
  }

  /** Hands the place on to the one who has waited longest for a turn. */
  end() {
    for (const [network, callers] of this.waiting) {
      for (const [caller, [begin, ...others]] of callers) {
        // They come last now, the network among all and the caller within it.
        callers.delete(caller);
        this.waiting.delete(network);
        if (callers.size > 0) this.waiting.set(network, callers);
        this.keep(network, caller, others);
        return begin!();
      }
    }
    this.running -= 1;
  }

  /** Whether anybody but this caller waits. */
  isWantedByOthers({ caller }: Asker): boolean {
    return [...this.waiting.values()].some((callers) => callers.size > (callers.has(caller) ? 1 : 0));
  }

  /** How many have their turn before this caller, who comes now. */
  before({ caller, network }: Asker): number {
    const inNetwork = new Map(this.waiting.get(network));
    const own = inNetwork.get(caller)?.length ?? 0;
    inNetwork.delete(caller);
    const lengthOf = (callers: ReadonlyMap<unknown, readonly Begin[]>) =>
      [...callers.values()].map(({ length }) => length);
    const others = [...this.waiting].flatMap(([each, callers]) =>
      each === network ? [] : lengthOf(callers).reduce((sum, length) => sum + length, 0),
    );
    return countBefore(countBefore(own, lengthOf(inNetwork)), others);
  }

  private keep(network: unknown, caller: unknown, line: readonly Begin[]) {
    const callers = this.waiting.get(network) ?? new Map<unknown, readonly Begin[]>();
    if (line.length > 0) callers.set(caller, line);
    else callers.delete(caller);
    if (callers.size > 0) this.waiting.set(network, callers);
    else this.waiting.delete(network);
  }
}
