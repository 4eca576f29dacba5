/** The app uses epoch milliseconds, the tables seconds. */
export const inSeconds = (now: number) => Math.floor(now / 1000);
