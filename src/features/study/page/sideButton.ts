/** The look of the small buttons beside the large ones. */
export const sideButton = "size-12 border border-line/70 bg-surface text-2xl";
