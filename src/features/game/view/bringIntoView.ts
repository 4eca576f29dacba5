import { wantsStillness } from "../../../platform/wantsStillness";

/** For what may lie below the edge when it appears. Where bars lie over the page, it has a `scroll-mb-…`. */
export const bringIntoView = (element: HTMLElement | null) =>
  element?.scrollIntoView({ block: "nearest", behavior: wantsStillness() ? "instant" : "smooth" });
