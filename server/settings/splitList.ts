/** Splits a comma-separated list. */
export const splitList = (text = "") => text.split(",").flatMap((item) => item.trim() || []);
