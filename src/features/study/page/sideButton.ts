/** The style of the small buttons beside the large ones, which need more of the room on a small phone. */
export const sideButton = "size-[min(3rem,14vw)] border border-line/70 bg-surface text-2xl";
