interface Waiting {
  /** When it would be over if all callers were served at the same time. */
  readonly due: number;
  readonly begin: () => void;
}

/**
 * Who has a text said next. Callers share the time and not the number of texts, or a word would wait for a page of
 * everybody else. All figures are lengths of text.
 */
export class SpeechTurns {
  private readonly waiting: Waiting[] = [];
  /** What is due of each caller already. */
  private readonly taken = new Map<unknown, number>();
  private running = 0;
  /** How much each of those who wait would have had by now. */
  private served = 0;

  constructor(private readonly atOnce: number) {}

  async take<Result>(caller: unknown, length: number, work: () => Promise<Result>): Promise<Result> {
    const due = Math.max(this.served, this.taken.get(caller) ?? 0) + length;
    this.taken.set(caller, due);
    if (this.running < this.atOnce) this.running += 1;
    else await new Promise<void>((begin) => this.waiting.push({ due, begin }));
    try {
      return await work();
    } finally {
      this.served += length / (this.waiting.length + 1);
      this.waiting.sort((one, other) => one.due - other.due);
      const next = this.waiting.shift();
      if (next) next.begin();
      else this.running -= 1;
      if (this.running === 0) this.taken.clear();
    }
  }
}
