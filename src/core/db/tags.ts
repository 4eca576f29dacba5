/** Splits the tags of a note, which are stored as one text. */
export const splitTags = (text: string): string[] => text.split(/\s+/).filter(Boolean);

/** Turns the learner's input into one tag. Spaces separate tags, so those inside it become "_". */
export const tagFrom = (typed: string): string => typed.trim().replace(/\s+/g, "_");

export function joinTags(tags: readonly string[]): string {
  const named = new Set(tags.map(tagFrom).filter(Boolean));
  return named.size > 0 ? ` ${[...named].join(" ")} ` : "";
}
