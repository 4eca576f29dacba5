/** Limits per second. A normal card sends about 20 messages. `ms` is the time to deserialize them. */
const limits = { messages: 1000, ms: 900 };

/** A rate limit for the messages of a card frame, which could otherwise block the app. */
export class MessageRateLimit {
  private since = 0;
  private messages = 0;
  private ms = 0;

  /** Call it for each message, with the time that deserializing it took. */
  isExceeded(ms: number, now: number): boolean {
    if (now - this.since > 1000) {
      this.since = now;
      this.messages = 0;
      this.ms = 0;
    }
    this.messages += 1;
    this.ms += ms;
    return this.messages > limits.messages || this.ms > limits.ms;
  }
}
