/** The tags of a note, as it stores them: one text, separated by blanks. */
export const splitTags = (text: string): string[] => text.split(/\s+/).filter(Boolean);

/** What a learner typed as one tag: a note keeps its tags apart by blanks, so those inside it become "_". */
export const tagFrom = (typed: string): string => typed.trim().replace(/\s+/g, "_");

export function joinTags(tags: readonly string[]): string {
  const named = new Set(tags.map(tagFrom).filter(Boolean));
  return named.size > 0 ? ` ${[...named].join(" ")} ` : "";
}
