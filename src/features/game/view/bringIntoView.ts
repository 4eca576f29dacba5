import { prefersReducedMotion } from "../../../platform/prefersReducedMotion";

/** Scrolls to an element that may be below the edge. If bars cover it there, give it a `scroll-mb-…`. */
export const bringIntoView = (element: HTMLElement | null) =>
  element?.scrollIntoView({ block: "nearest", behavior: prefersReducedMotion() ? "instant" : "smooth" });
