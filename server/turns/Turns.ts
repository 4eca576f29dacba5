/** Work that not all can have done at once. Callers take turns, so nobody waits for all that somebody else has asked for. */
export class Turns {
  private readonly waiting = new Map<unknown, (() => void)[]>();
  private running = 0;

  constructor(private readonly atOnce: number) {}

  async take<Result>(caller: unknown, work: () => Promise<Result>): Promise<Result> {
    await this.begin(caller);
    try {
      return await work();
    } finally {
      this.end();
    }
  }

  /** Waits for a turn. Whoever gets one has to `end` it. Fails where the `signal` ends the wait. */
  async begin(caller: unknown, signal?: AbortSignal): Promise<void> {
    if (this.running < this.atOnce) {
      this.running += 1;
      return;
    }
    await new Promise<void>((begin, leave) => {
      const own = this.waiting.get(caller);
      if (own) own.push(begin);
      else this.waiting.set(caller, [begin]);
      signal?.addEventListener("abort", () => {
        const others = this.waiting.get(caller)?.filter((each) => each !== begin);
        if (others?.length) this.waiting.set(caller, others);
        else this.waiting.delete(caller);
        leave(signal.reason);
      });
    });
  }

  /** Hands the place on to the one who has waited longest for a turn. */
  end() {
    const [first] = this.waiting;
    if (!first) {
      this.running -= 1;
      return;
    }
    const [caller, own] = first;
    const begin = own.shift()!;
    this.waiting.delete(caller);
    if (own.length > 0) this.waiting.set(caller, own);
    begin();
  }

  /** Whether anybody but this caller waits. */
  isWantedByOthers(caller: unknown): boolean {
    return this.waiting.size > (this.waiting.has(caller) ? 1 : 0);
  }

  /** How many have their turn before this caller, who comes now. */
  before(caller: unknown): number {
    const own = this.waiting.get(caller)?.length ?? 0;
    let count = own;
    for (const [other, { length }] of this.waiting) if (other !== caller) count += Math.min(length, own + 1);
    return count;
  }
}
