/** What somebody wrote one after the other, with commas. */
export const listed = (text = "") => text.split(",").flatMap((item) => item.trim() || []);
