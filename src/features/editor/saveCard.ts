import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import type { Outcome } from "../../core/db/engine/changeCollection";
import { saveNote } from "../../core/db/notes/noteJobs";
import { type NoteLayout, noteLayout } from "../../core/db/notetypes/noteLayout";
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
  readMarkedOptions,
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
  const problem = editor === "choice" ? findChoiceProblem(state, positions) : undefined;
  if (problem) return { text: problem, position: positions.options };
  return selectedDeck ? undefined : { text: texts.chooseDeck };
}

function findChoiceProblem(
  { fields, stored, selectedNotetype }: CreateCardState,
  { options = -1, answer = -1 }: NoteLayout["positions"],
): Text | undefined {
  const answerText = fields[answer] ?? "";
  const rows = readMarkedOptions(fields[options] ?? "", answerText);
  const emptyLetters = rows.texts.flatMap((text, index) => (isBlankHtml(text) ? optionLetter(index) : []));
  const filledCount = rows.texts.length - emptyLetters.length;
  if (filledCount < minOptions) return texts.needsOptions;
  // A stored note with more options can keep them.
  if (filledCount > maxOptions && fields[options] !== stored?.fields[options])
    return texts.tooManyOptions(maxOptions);
  const letters = readChoiceAnswer(rows, answerText);
  if (letters.length === 0) {
    // An imported answer may be a sentence that names no option. Marking one would delete that text.
    const isStored = stored?.notetype?.id === selectedNotetype?.id && answerText === stored?.fields[answer];
    const storedRows = readMarkedOptions(stored?.fields[options] ?? "", answerText);
    const namedNone = readChoiceAnswer(storedRows, answerText).length === 0;
    return isStored && namedNone && !isBlankHtml(answerText) ? undefined : texts.needsAnswer;
  }
  const emptyLetter = letters.find((letter) => emptyLetters.includes(letter));
  return emptyLetter === undefined ? undefined : texts.emptyAnswer(emptyLetter);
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
  // An imported answer may mark no option but mention a letter, so the empty options and all letters stay.
  if (filled.rows === rows || answer.length === 0) return state.fields;
  const next = withField(state, position, writeOptions(filled.rows));
  return withField(next, layout!.positions.answer!, filled.answer.join()).fields;
}
