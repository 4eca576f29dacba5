/** Messages and milliseconds that a card may take of the app in a second. Its own page sends some twenty. */
const most = { messages: 1000, ms: 900 };

/** Notices a frame that buries the app under its messages. */
export class MessageLoad {
  private since = 0;
  private messages = 0;
  private ms = 0;

  /** Call it for each message with the time that it took to unpack. */
  isTooMuch(ms: number, now: number): boolean {
    if (now - this.since > 1000) {
      this.since = now;
      this.messages = 0;
      this.ms = 0;
    }
    this.messages += 1;
    this.ms += ms;
    return this.messages > most.messages || this.ms > most.ms;
  }
}
