import { gameTimes } from "../../../src/core/net/contract/gameTimes";

/**
 * How long each phase takes, in milliseconds. Phones count whole seconds and start a little later, so some
 * phases are longer here than there.
 */
export const times = {
  /** For all players to join and get ready. Then AI players replace those who are missing. */
  gather: 15_000,
  start: gameTimes.start * 1000 + 500,
  /** For late answers: phones send the selected options when their own countdown ends, which is later. */
  grace: 2000,
  bet: gameTimes.bet * 1000,
  answer: gameTimes.answer * 1000,
  spin: (gameTimes.wheel + gameTimes.spin) * 1000 + 300,
  /** To read the question, before anybody may buzz. */
  read: 3000,
  buzz: gameTimes.buzz * 1000,
  intercept: gameTimes.intercept * 1000,
  /** To read the result. */
  settle: 5000,
  end: 3000,
  seat: gameTimes.seat * 1000,
} as const;

export const seconds = (ms: number) => Math.max(0, Math.ceil(ms / 1000));
