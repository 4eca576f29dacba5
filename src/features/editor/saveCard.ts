import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { Outcome } from "../../core/db/engine/changeCollection";
import { saveNote } from "../../core/db/notes/noteJobs";
import { noteLayout } from "../../core/db/notetypes/noteLayout";
import { unsavedMediaProvider } from "../../core/db/UnsavedMedia";
import { atom } from "../../core/state/atom";
import { clockProvider } from "../../core/state/services";
import { optionLetter } from "../../core/text/choice";
import { clozeNumbersOf, renumberClozes } from "../../core/text/cloze";
import { isBlankHtml } from "../../core/text/html";
import type { Text } from "../../core/text/Text";
import { type CreateCardState, fieldOf, withField } from "./CreateCardState";
import {
  maxOptions,
  minOptions,
  readChoiceAnswer,
  readOptions,
  withoutOptions,
  writeOptions,
} from "./choiceOptions";
import { texts } from "./texts";

/** Why a card cannot be saved, and the position of the field to correct. */
export interface CardProblem {
  readonly text: Text;
  readonly position?: number;
}

export function findProblem(state: CreateCardState): CardProblem | undefined {
  const { selectedNotetype: notetype, selectedDeck, stored, fields } = state;
  if (!notetype) return { text: texts.chooseNotetype };
  const { editor, positions } = noteLayout(notetype);
  const front = positions.question ?? positions.picture ?? 0;
  const isEmpty = (position: number) => isBlankHtml(fields[position] ?? "");
  // An imported note may already lack a front, and can still be saved.
  const wasEmpty = stored?.notetype?.id === notetype.id && isBlankHtml(stored.fields[front] ?? "");
  if (isEmpty(front) && !wasEmpty)
    return { text: editor === "occlusion" ? texts.needsPicture : texts.needsFront, position: front };
  if (editor === "occlusion" && isEmpty(positions.masks!)) return { text: texts.needsMask, position: front };
  if (editor === "cloze" && !hasBlanks(fields) && (!stored || hasBlanks(stored.fields))) {
    // Without blanks, a text on the back is enough for an answer.
    const hasBack = fields.some((text, position) => position !== front && !isBlankHtml(text));
    if (!hasBack) return { text: texts.needsBlank, position: front };
  }
  const problem = editor === "choice" ? findChoiceProblem(state, positions.options) : undefined;
  if (problem) return { text: problem, position: positions.options };
  return selectedDeck ? undefined : { text: texts.chooseDeck };
}

function findChoiceProblem(state: CreateCardState, position = -1): Text | undefined {
  const options = fieldOf(state, "options");
  const rows = readOptions(options).texts;
  const filled = rows.filter((text) => !isBlankHtml(text)).length;
  if (filled < minOptions) return texts.needsOptions;
  // A stored note with more options can keep them.
  if (filled > maxOptions && options !== state.stored?.fields[position])
    return texts.tooManyOptions(maxOptions);
  // Includes empty options, which may have been marked as correct.
  const all = Array.from({ length: maxOptions }, (_, index) => rows[index] ?? "");
  const answer = readChoiceAnswer({ texts: all }, fieldOf(state, "answer"));
  if (answer.length === 0) return texts.needsAnswer;
  const emptyLetters = all.flatMap((text, index) => (isBlankHtml(text) ? optionLetter(index) : []));
  const empty = answer.find((letter) => emptyLetters.includes(letter));
  return empty === undefined ? undefined : texts.emptyAnswer(empty);
}

const hasBlanks = (fields: readonly string[]) => fields.some((text) => clozeNumbersOf(text).length > 0);

/**
 * Saves the note and its cards. Must not run twice at the same time, or it would save a new note twice.
 * `useCardForm` prevents that.
 */
export const saveCard = atom(null, async (get, _set, state: CreateCardState): Promise<Outcome> => {
  const { noteId: id, selectedDeck, selectedNotetype: notetype, hasChosenDeck, tags } = state;
  if (!notetype || !selectedDeck) throw new Error("Cannot save a card without a note type and a deck");
  const fields = fieldsToStore(state);
  return saveNote(get(appDatabaseProvider), {
    id,
    notetype,
    fields,
    tags,
    deckId: selectedDeck.id,
    movesCards: hasChosenDeck,
    media: get(unsavedMediaProvider).namedIn(fields.join("\n")),
    now: get(clockProvider).now(),
  });
});

/** Returns the field texts as they are stored. */
export function fieldsToStore(state: CreateCardState): readonly string[] {
  const layout = state.selectedNotetype && noteLayout(state.selectedNotetype);
  // Blanks of a stored note keep their numbers, even with gaps, because their cards have schedules.
  if (layout?.editor === "cloze" && !state.noteId) return renumberClozes(state.fields);
  const position = layout?.editor === "choice" ? layout.positions.options : undefined;
  if (position === undefined || state.fields[position] === state.stored?.fields[position])
    return state.fields;
  const rows = readOptions(fieldOf(state, "options"));
  const answer = readChoiceAnswer(rows, fieldOf(state, "answer"));
  const filled = withoutOptions({ rows, answer }, (text) => isBlankHtml(text));
  if (filled.rows === rows) return state.fields;
  const next = withField(state, position, writeOptions(filled.rows));
  return withField(next, layout!.positions.answer!, filled.answer.join()).fields;
}
