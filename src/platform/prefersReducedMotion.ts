/** For animations in JavaScript. `theme.css` already applies reduced motion to those in CSS. */
export const prefersReducedMotion = (): boolean =>
  globalThis.matchMedia?.("(prefers-reduced-motion: reduce)").matches ?? false;
