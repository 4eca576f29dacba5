/** The countdowns on the phone, in seconds. The server waits a little longer, since phones start later. */
export const gameTimes = {
  /** How long a player may be disconnected. After that, the player has given up. */
  seat: 45,
  /** Before the first question. */
  start: 3,
  /** Until the wheel turns by itself, and until it stops. */
  wheel: 4,
  spin: 2.7,
  bet: 5,
  answer: 15,
  buzz: 5,
  /** To take over a question that another player did not know. */
  intercept: 5,
} as const;
