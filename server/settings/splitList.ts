/** Splits a comma-separated list. */
export const listed = (text = "") => text.split(",").flatMap((item) => item.trim() || []);
