import type { AnkiDeck } from "../../core/db/AnkiDeck";
import type { NoteId } from "../../core/db/ids";
import type { StoredNote } from "../../core/db/notes/noteWrites";
import { type AnkiNotetype, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { type NoteRole, noteLayout } from "../../core/db/notetypes/noteLayout";
import {
  isBasicTypeAnswer,
  isChoice,
  isCloze,
  isOptionalReversed,
  isReversed,
} from "../../core/db/notetypes/notetypeKinds";
import { clozeNumbersOf } from "../../core/text/cloze";

/** A note as the editor holds it. */
export interface CreateCardState {
  /** None for a new note. */
  readonly noteId?: NoteId;
  /** The note as it is in the collection. */
  readonly stored?: StoredNote;
  readonly selectedDeck?: Pick<AnkiDeck, "id" | "name">;
  /** The learner has chosen the deck: the cards of a stored note move there, and a new note stays there. */
  readonly hasChosenDeck: boolean;
  /**
   * None for a note whose type is missing or unreadable: it can only be saved once the learner has chosen another,
   * because any guess would drop texts and cards.
   */
  readonly selectedNotetype?: AnkiNotetype;
  /** One text for each field of the note type, as it is stored. */
  readonly fields: readonly string[];
  readonly tags: readonly string[];
}

export type CardModeChoice = "basic" | "reversed" | "optionalReversed" | "typeAnswer";

export const stockKindOfMode: Record<CardModeChoice, number> = {
  basic: StockKind.basic,
  reversed: StockKind.reversed,
  optionalReversed: StockKind.optionalReversed,
  typeAnswer: StockKind.typeAnswer,
};

export function cardModeOf(notetype: AnkiNotetype): CardModeChoice {
  if (isOptionalReversed(notetype)) return "optionalReversed";
  if (isChoice(notetype)) return "basic";
  if (isBasicTypeAnswer(notetype)) return "typeAnswer";
  return isReversed(notetype) ? "reversed" : "basic";
}

/** The answers of the blanks are typed and compared. */
export const hasTypedBlanks = (notetype: AnkiNotetype): boolean =>
  isCloze(notetype) &&
  (notetype.originalStockKind === StockKind.typeToCompare ||
    (notetype.tmpls[0]?.qfmt.includes("type:cloze:") ?? false));

/** Once a note has a card for its second side, that card and its schedule stay. */
export const hasReverseCard = ({ stored }: CreateCardState): boolean =>
  stored?.cards.some((card) => card.ord === 1) ?? false;

/**
 * The numbers of a stored note's blanks or masks, each with a card and its schedule. The card of a note that has none
 * waits for the first one.
 */
export const takenNumbers = ({ cards, fields }: Pick<StoredNote, "cards" | "fields">): number[] =>
  fields.some((text) => clozeNumbersOf(text).length > 0) ? cards.map(({ ord }) => ord + 1) : [];

/** The fields of a new note: empty, but for those that the learner wants to keep from one note to the next. */
export function freshFields(notetype: AnkiNotetype, before?: readonly string[]): string[] {
  const { addReverse } = noteLayout(notetype).positions;
  return notetype.flds.map(({ sticky }, position) => {
    if (position === addReverse) return before?.[position] ?? "y";
    return (sticky && before?.[position]) || "";
  });
}

export function withField(state: CreateCardState, position: number, text: string): CreateCardState {
  const length = Math.max(state.fields.length, position + 1);
  return {
    ...state,
    fields: Array.from({ length }, (_, index) => (index === position ? text : (state.fields[index] ?? ""))),
  };
}

/** The text of the field that plays a part; empty when the note type has none. */
export function fieldOf({ selectedNotetype, fields }: CreateCardState, role: NoteRole): string {
  const position = selectedNotetype && noteLayout(selectedNotetype).positions[role];
  return position === undefined ? "" : (fields[position] ?? "");
}

/**
 * After a save: an empty note like the one before, of the same type, in the same deck and with the same tags. What was
 * typed while the one before was stored belongs to it.
 */
export function nextNote(saved: CreateCardState, now = saved): CreateCardState {
  const { selectedDeck, selectedNotetype, fields, tags } = saved;
  const fresh = selectedNotetype ? freshFields(selectedNotetype, fields) : [];
  return {
    selectedDeck,
    // The learner is writing cards for this deck, whatever type comes next.
    hasChosenDeck: true,
    selectedNotetype,
    fields: fresh.map((text, position) => {
      const [before = "", typed = ""] = [fields[position], now.fields[position]];
      if (typed === before || now.selectedNotetype !== selectedNotetype) return text;
      return typed.startsWith(before) ? typed.slice(before.length) : typed;
    }),
    tags,
  };
}
