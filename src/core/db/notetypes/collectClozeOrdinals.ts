import { clozeNumbersOf } from "../../text/cloze";
import type { AnkiNotetype, AnkiTemplate } from "./AnkiNotetype";
import { noteLayout } from "./noteLayout";
import { isCloze, isImageOcclusion, isOptionalReversed } from "./notetypeKinds";
import { questionTest } from "./questionTest";

/** Whether the cards come from the note's texts: one for each number of its blanks or masks. */
export const hasClozeCards = (notetype: AnkiNotetype) => isCloze(notetype) || isImageOcclusion(notetype);

/**
 * The `ord` of each card that a new note gets, sorted. Cards with an empty question are left out, but there
 * is always at least one card.
 */
export function collectClozeOrdinals(fields: readonly string[], notetype: AnkiNotetype): number[] {
  const ordinals = possibleOrdinals(fields, notetype);
  if (hasClozeCards(notetype)) return ordinals;
  const tests = questionTests(notetype);
  const withQuestion = ordinals.filter((ord) => tests.get(ord)?.(fields) ?? true);
  return withQuestion.length > 0 ? withQuestion : ordinals.slice(0, 1);
}

type Tests = ReadonlyMap<number, ReturnType<typeof questionTest>>;

/** Caches the parsed templates, since imports check thousands of notes. */
const cachedTests = new WeakMap<AnkiNotetype, Tests>();

function questionTests(notetype: AnkiNotetype): Tests {
  const cached = cachedTests.get(notetype);
  if (cached) return cached;
  const tests = new Map(
    notetype.tmpls.map((template) => [template.ord, questionTest(notetype, template)] as const),
  );
  cachedTests.set(notetype, tests);
  return tests;
}

/**
 * The `ord` of each card that a note may have. Cards whose question has become empty are among them, so that
 * an edit does not delete their schedules.
 */
export function possibleOrdinals(fields: readonly string[], notetype: AnkiNotetype): number[] {
  if (hasClozeCards(notetype)) {
    const numbers = new Set(fields.flatMap(clozeNumbersOf));
    return numbers.size > 0 ? [...numbers].map((number) => number - 1).sort((a, b) => a - b) : [0];
  }
  if (isOptionalReversed(notetype)) {
    const { addReverse = -1 } = noteLayout(notetype).positions;
    if (!fields[addReverse]?.trim()) return [0];
  }
  return templateOrdinals(notetype.tmpls);
}

/** A template without a number, or with one that is taken, gets its position. */
function templateOrdinals(templates: readonly AnkiTemplate[]): number[] {
  const ordinals = new Set<number>();
  for (const [index, { ord }] of templates.entries())
    ordinals.add(ord >= 0 && !ordinals.has(ord) ? ord : index);
  return ordinals.size > 0 ? [...ordinals].sort((a, b) => a - b) : [0];
}
