/** Work that not all can have done at once. Callers take turns, so nobody waits for all that somebody else has asked for. */
export class Turns {
  private readonly waiting = new Map<string, (() => void)[]>();
  private running = 0;

  constructor(private readonly atOnce: number) {}

  async take<Result>(caller: string, work: () => Promise<Result>): Promise<Result> {
    if (this.running >= this.atOnce) {
      await new Promise<void>((begin) => {
        this.waiting.set(caller, [...(this.waiting.get(caller) ?? []), begin]);
      });
    } else this.running += 1;
    try {
      return await work();
    } finally {
      this.next();
    }
  }

  /** Hands the place on to the one who has waited longest for a turn. */
  private next() {
    const [first] = this.waiting;
    if (!first) {
      this.running -= 1;
      return;
    }
    const [caller, [begin, ...rest]] = first;
    this.waiting.delete(caller);
    if (rest.length > 0) this.waiting.set(caller, rest);
    begin!();
  }
}
