/** Maps the parts of one version of a note type to those of another. The most reliable likeness comes first. */
export function matchAlike<Part>(
  from: readonly Part[],
  to: readonly Part[],
  likenesses: readonly ((one: Part, other: Part) => boolean)[],
): ReadonlyMap<Part, Part> {
  const matches = new Map<Part, Part>();
  const free = new Set(to);
  for (const isAlike of likenesses)
    for (const part of from) {
      if (matches.has(part)) continue;
      const match = [...free].find((candidate) => isAlike(part, candidate));
      if (!match) continue;
      matches.set(part, match);
      free.delete(match);
    }
  return matches;
}
