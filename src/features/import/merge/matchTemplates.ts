import { type AnkiNotetype, type AnkiTemplate, isOwnPart } from "../../../core/db/notetypes/AnkiNotetype";
import { renameFieldsInTemplates } from "../../../core/db/notetypes/renameFieldsInTemplates";
import { matchAlike } from "./matchAlike";
import { matchFields } from "./matchFields";

/** How to recognize a template that was moved, renamed or edited. The most reliable criterion comes first. */
const likenesses: readonly ((one: AnkiTemplate, other: AnkiTemplate) => boolean)[] = [
  hasSameTexts,
  (one, other) => one.name === other.name && isOwnPart(one) === isOwnPart(other),
  (one, other) => one.ord === other.ord && isOwnPart(one) === isOwnPart(other),
];

/**
 * Maps the template numbers of one version of a note type to those of another. Cards only store the number of
 * their template: if a template was added or deleted before it, they would ask another question and keep
 * their schedule. A template that the other version lacks gets an unused number.
 */
export function matchTemplates(from: AnkiNotetype, to: AnkiNotetype): ReadonlyMap<number, number> {
  const newNames = new Map([...matchFields(from, to)].map(([field, match]) => [field.name, match.name]));
  const matches = matchAlike(renameFieldsInTemplates(from.tmpls, newNames), to.tmpls, likenesses);
  const numbers = new Map([...matches].map(([template, match]) => [template.ord, match.ord]));
  let last = Math.max(...[...from.tmpls, ...to.tmpls].map(({ ord }) => ord));
  for (const { ord } of from.tmpls) if (!numbers.has(ord)) numbers.set(ord, ++last);
  return numbers;
}

export function hasSameTexts(one: AnkiTemplate, other: AnkiTemplate): boolean {
  return normalised(one.qfmt) === normalised(other.qfmt) && normalised(one.afmt) === normalised(other.afmt);
}

export const normalised = (text: string) => text.replaceAll("\r\n", "\n").trim();
