interface WaitingText {
  /** The virtual time at which it would be finished if all callers were served in parallel. */
  readonly due: number;
  readonly start: () => void;
}

/**
 * A fair queue by length of text. Callers share the time, not the number of texts: otherwise a word would
 * wait for a page of every other caller. Times are in characters.
 */
export class SpeechQueue {
  private readonly waiting: WaitingText[] = [];
  /** The virtual time at which the last text of each caller would be finished. */
  private readonly lastDue = new Map<unknown, number>();
  private running = 0;
  /** The virtual time: how much text each waiting caller would have had by now. */
  private virtualTime = 0;

  constructor(private readonly atOnce: number) {}

  async run<Result>(caller: unknown, length: number, work: () => Promise<Result>): Promise<Result> {
    const due = Math.max(this.virtualTime, this.lastDue.get(caller) ?? 0) + length;
    this.lastDue.set(caller, due);
    if (this.running < this.atOnce) this.running += 1;
    else await new Promise<void>((start) => this.waiting.push({ due, start }));
    try {
      return await work();
    } finally {
      this.virtualTime += length / (this.waiting.length + 1);
      this.waiting.sort((one, other) => one.due - other.due);
      const next = this.waiting.shift();
      if (next) next.start();
      else this.running -= 1;
      // Under constant load, the map would otherwise grow with every caller.
      for (const [one, due] of this.lastDue)
        if (due <= this.virtualTime || this.running === 0) this.lastDue.delete(one);
    }
  }
}
