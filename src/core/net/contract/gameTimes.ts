/** What phones count down, in seconds. The server waits a little longer: a phone begins later, and so ends later. */
export const gameTimes = {
  /** How long a seat stays for a player who was cut off. Whoever is gone for longer has given up. */
  seat: 45,
  /** Before the first question. */
  start: 3,
  /** Until a wheel turns by itself, and until it stands. */
  wheel: 4,
  spin: 2.7,
  bet: 5,
  answer: 15,
  buzz: 5,
  /** To take over the question of somebody who did not know it. */
  intercept: 5,
} as const;
