import { gameTimes } from "../../../src/core/net/contract/gameTimes";

/** How long everything takes, in milliseconds. The phones count in whole seconds, and begin a little later than the server. */
export const times = {
  /** For everybody to come and be ready. Then the server's own players take the seats of the others. */
  gather: 15_000,
  start: gameTimes.start * 1000 + 500,
  /** An answer that was ticked and not sent comes a second after the phone's zero. */
  grace: 2000,
  bet: gameTimes.bet * 1000,
  answer: gameTimes.answer * 1000,
  spin: (gameTimes.wheel + gameTimes.spin) * 1000 + 300,
  /** Before anybody may buzz. */
  read: 3000,
  buzz: gameTimes.buzz * 1000,
  intercept: gameTimes.intercept * 1000,
  /** To hear and read what was right. */
  settle: 5000,
  end: 3000,
  seat: gameTimes.seat * 1000,
} as const;

export const seconds = (ms: number) => Math.max(0, Math.ceil(ms / 1000));
