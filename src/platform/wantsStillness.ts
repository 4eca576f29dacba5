/** Whoever gets dizzy has asked the phone for less motion. Style sheets obey by themselves; what scripts move asks here. */
export const wantsStillness = (): boolean =>
  globalThis.matchMedia?.("(prefers-reduced-motion: reduce)").matches ?? false;
