import type { AnkiNotetype, AnkiTemplate } from "../../../core/db/notetypes/AnkiNotetype";

/** By what a template is known again, the surest first: it may have been moved, renamed or written anew. */
const likenesses: readonly ((one: AnkiTemplate, other: AnkiTemplate) => boolean)[] = [
  hasSameTexts,
  (one, other) => one.name === other.name,
  (one, other) => one.ord === other.ord,
];

/**
 * Which number each template of one form of a note type has in another. Cards know their template by nothing else: where
 * one before it was deleted or added, they would ask another question, with what was learnt for their own. A template that
 * the other form lacks gets a number that is free there.
 */
export function matchTemplates(from: AnkiNotetype, to: AnkiNotetype): ReadonlyMap<number, number> {
  const numbers = new Map<number, number>();
  const free = new Set(to.tmpls);
  for (const isAlike of likenesses)
    for (const template of from.tmpls) {
      if (numbers.has(template.ord)) continue;
      const match = [...free].find((candidate) => isAlike(template, candidate));
      if (!match) continue;
      numbers.set(template.ord, match.ord);
      free.delete(match);
    }
  let last = Math.max(...[...from.tmpls, ...to.tmpls].map(({ ord }) => ord));
  for (const { ord } of from.tmpls) if (!numbers.has(ord)) numbers.set(ord, ++last);
  return numbers;
}

export function hasSameTexts(one: AnkiTemplate, other: AnkiTemplate): boolean {
  return normalised(one.qfmt) === normalised(other.qfmt) && normalised(one.afmt) === normalised(other.afmt);
}

export const normalised = (text: string) => text.replaceAll("\r\n", "\n").trim();
