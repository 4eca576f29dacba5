/** For animations in JavaScript. `theme.css` already applies reduced motion to those in CSS. */
export const wantsStillness = (): boolean =>
  globalThis.matchMedia?.("(prefers-reduced-motion: reduce)").matches ?? false;
