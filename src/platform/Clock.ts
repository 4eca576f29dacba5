export interface Clock {
  /** Epoch milliseconds. */
  now(): number;
}

export const systemClock: Clock = { now: () => Date.now() };

/** A clock for tests, which only changes when it is set. */
export function fixedClock(start: number | string): Clock & { set(moment: number | string): void } {
  const toMs = (moment: number | string) => new Date(moment).getTime();
  let current = toMs(start);
  return {
    now: () => current,
    set: (moment) => {
      current = toMs(moment);
    },
  };
}
