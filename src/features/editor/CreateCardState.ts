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

/** A note in the editor. */
export interface CreateCardState {
  /** `undefined` for a new note. */
  readonly noteId?: NoteId;
  /** The note as it is stored. */
  readonly stored?: StoredNote;
  readonly selectedDeck?: Pick<AnkiDeck, "id" | "name">;
  /**
   * Whether the learner has picked the deck. Cards of a stored note then move there when it is saved. A new
   * note stays there, even if its new type belongs to another deck.
   */
  readonly hasChosenDeck: boolean;
  /**
   * `undefined` if the note type is missing or damaged. The learner must pick another one before saving: a
   * wrong guess would delete texts and cards.
   */
  readonly selectedNotetype?: AnkiNotetype;
  /** The stored text of each field of the note type. */
  readonly fields: readonly string[];
  readonly tags: readonly string[];
  /** Set once the learner has changed the note type. */
  readonly history?: NotetypeHistory;
}

/** A text of the note, and where the learner wrote it. */
export interface WrittenText {
  /** `undefined` if the note type was missing. */
  readonly notetype?: AnkiNotetype;
  /** The position of its field. */
  readonly position: number;
  readonly text: string;
}

interface NotetypeHistory {
  /** All texts at the last change of the note type, also those that have no field since. */
  readonly texts: readonly WrittenText[];
  /** The other note types that the note has had. "Undo" returns to the last ones first. */
  readonly notetypes: readonly (AnkiNotetype | undefined)[];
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

/** Whether the learner types the text of the blanks, which is then compared. */
export const hasTypedBlanks = (notetype: AnkiNotetype): boolean =>
  isCloze(notetype) &&
  (notetype.originalStockKind === StockKind.typeToCompare ||
    (notetype.tmpls[0]?.qfmt.includes("type:cloze:") ?? false));

/** Whether the note has a card for its second side. That card must stay, because it has a schedule. */
export const hasReverseCard = ({ stored }: CreateCardState): boolean =>
  stored?.cards.some((card) => card.ord === 1) ?? false;

/**
 * Returns the numbers of a stored note's blanks or masks that have cards with schedules. A note without
 * blanks has a card for the first one to come, so no number is taken.
 */
export const takenNumbers = ({ cards, fields }: Pick<StoredNote, "cards" | "fields">): number[] =>
  fields.some((text) => clozeNumbersOf(text).length > 0) ? cards.map(({ ord }) => ord + 1) : [];

/**
 * Returns the fields of a new note. They are empty, except for those that the learner keeps from note to note,
 * and the one that adds a reversed card, which is on by default.
 */
export function freshFields(notetype: AnkiNotetype, previousFields?: readonly string[]): string[] {
  const { addReverse } = noteLayout(notetype).positions;
  return notetype.flds.map(({ sticky }, position) => {
    if (position === addReverse) return previousFields?.[position] ?? "y";
    return (sticky && previousFields?.[position]) || "";
  });
}

export function withField(state: CreateCardState, position: number, text: string): CreateCardState {
  const length = Math.max(state.fields.length, position + 1);
  return {
    ...state,
    fields: Array.from({ length }, (_, index) => (index === position ? text : (state.fields[index] ?? ""))),
  };
}

/** Returns the text of the field with this role, or "" if the note type has none. */
export function fieldOf({ selectedNotetype, fields }: CreateCardState, role: NoteRole): string {
  const position = selectedNotetype && noteLayout(selectedNotetype).positions[role];
  return position === undefined ? "" : (fields[position] ?? "");
}

/** Returns a new note with the same type, deck and tags. Text typed during the save moves to it. */
export function nextNote(savedNote: CreateCardState, currentNote = savedNote): CreateCardState {
  const { selectedDeck, selectedNotetype, fields, tags } = savedNote;
  const next: CreateCardState = {
    selectedDeck,
    // A change of the note type must not change the deck.
    hasChosenDeck: true,
    selectedNotetype,
    fields: selectedNotetype ? freshFields(selectedNotetype, fields) : [],
    tags,
  };
  if (!selectedNotetype || currentNote.selectedNotetype !== selectedNotetype) return next;
  const { question = 0, back } = noteLayout(selectedNotetype).positions;
  return next.fields.reduce((note, _, position) => {
    const [savedText = "", currentText = ""] = [fields[position], currentNote.fields[position]];
    if (currentText === savedText) return note;
    if (!currentText.startsWith(savedText)) return withField(note, position, currentText);
    // The learner already writes the front, even if the cursor is still in the back of the saved note.
    return withField(note, position === back ? question : position, currentText.slice(savedText.length));
  }, next);
}
