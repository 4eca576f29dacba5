/** The app counts time in epoch milliseconds, the tables in whole seconds. */
export const inSeconds = (now: number) => Math.floor(now / 1000);
