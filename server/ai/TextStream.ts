/** A buffered text stream with several readers. Each one receives the text from the beginning. */
export class TextStream {
  private text = "";
  private receivedLength = 0;
  private end: { readonly error?: unknown } | undefined;
  private wakeReaders: (() => void)[] = [];

  add(piece: string) {
    this.text += piece;
    this.wake();
  }

  finish() {
    this.end = {};
    this.wake();
  }

  fail(error: unknown) {
    this.end = { error };
    this.wake();
  }

  /** The part that at least one reader has received. */
  get receivedText(): string {
    return this.text.slice(0, this.receivedLength);
  }

  async *pieces(): AsyncGenerator<string> {
    for (let read = 0; ; ) {
      if (read < this.text.length) {
        const piece = this.text.slice(read);
        read = this.text.length;
        this.receivedLength = Math.max(this.receivedLength, read);
        yield piece;
      } else if (this.end) {
        if (this.end.error) throw this.end.error;
        return;
      } else {
        await new Promise<void>((resolve) => this.wakeReaders.push(resolve));
      }
    }
  }

  async whole(): Promise<string> {
    let text = "";
    for await (const piece of this.pieces()) text += piece;
    return text;
  }

  private wake() {
    const { wakeReaders } = this;
    this.wakeReaders = [];
    for (const wakeReader of wakeReaders) wakeReader();
  }
}
