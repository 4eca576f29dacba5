/** The look of the small buttons beside the large ones. With large text on a small phone, these need the room. */
export const sideButton = "size-[min(3rem,14vw)] border border-line/70 bg-surface text-2xl";
