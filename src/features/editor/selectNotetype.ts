import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { hasClozeCards } from "../../core/db/notetypes/collectClozeOrdinals";
import { type NoteRole, noteLayout } from "../../core/db/notetypes/noteLayout";
import { optionLetter } from "../../core/text/choice";
import { revealClozes, scanClozeMarkers } from "../../core/text/cloze";
import { isBlankHtml } from "../../core/text/html";
import { type CreateCardState, fieldOf, freshFields } from "./CreateCardState";
import { readChoiceAnswer, readMarkedOptions } from "./choiceOptions";

export interface NotetypeSwitch {
  readonly state: CreateCardState;
  /** How many texts have no field in the new note type. */
  readonly droppedCount: number;
}

/** Changes the note type. Each text moves to the field with the same role or name. */
export function selectNotetype(state: CreateCardState, next: AnkiNotetype): NotetypeSwitch {
  const { selectedNotetype: previousType, fields } = state;
  if (!previousType) {
    const movedTexts = next.flds.map((_, position) => fields[position] ?? "");
    const droppedCount = fields.slice(next.flds.length).filter((text) => !isBlankHtml(text)).length;
    return { state: { ...state, selectedNotetype: next, fields: movedTexts }, droppedCount };
  }
  const previousPositions = noteLayout(previousType).positions;
  const movedPositions = new Set<number>();
  const moveText = (position: number | undefined) => {
    if (position === undefined || position < 0 || movedPositions.has(position)) return undefined;
    movedPositions.add(position);
    return fields[position];
  };
  const roles = new Map(
    Object.entries(noteLayout(next).positions).map(([role, position]) => [position, role as NoteRole]),
  );
  const defaultFields = freshFields(next);
  const movedTexts = next.flds.map((_, position) => {
    const role = roles.get(position);
    if (role === "back" && previousPositions.options !== undefined) return correctOptionTexts(state);
    return role && moveText(previousPositions[role]);
  });
  for (const [position, { name }] of next.flds.entries())
    movedTexts[position] ??= moveText(
      previousType.flds.findIndex((field) => keyOf(field.name) === keyOf(name)),
    );

  // Without cloze cards, `{{c1::…}}` would be shown as text.
  const losesBlanks = hasClozeCards(previousType) && !hasClozeCards(next);
  const lostBlankCount = losesBlanks ? movedTexts.flatMap((text) => scanClozeMarkers(text ?? "")).length : 0;
  const isLost = (text: string, position: number) =>
    !movedPositions.has(position) &&
    position !== previousPositions.addReverse &&
    position !== previousPositions.answer &&
    !isBlankHtml(text);
  return {
    state: {
      ...state,
      selectedNotetype: next,
      fields: defaultFields.map((text, position) => {
        const fieldText = movedTexts[position] ?? text;
        return losesBlanks ? revealClozes(fieldText) : fieldText;
      }),
    },
    droppedCount: fields.filter(isLost).length + lostBlankCount,
  };
}

/**
 * Undoes a change of the note type, but keeps text that was typed since. `droppedCount` counts such texts
 * without a field in the old note type.
 */
export function undoNotetypeSwitch(
  switched: NotetypeSwitch,
  before: CreateCardState,
  now: CreateCardState,
): NotetypeSwitch {
  const { selectedNotetype: notetype } = before;
  if (!notetype) return { state: before, droppedCount: 0 };
  const newTexts = now.fields.map((text, position) => (text === switched.state.fields[position] ? "" : text));
  const { state: moved, droppedCount } = selectNotetype({ ...now, fields: newTexts }, notetype);
  const defaultFields = freshFields(notetype);
  const fields = before.fields.map((text, position) => {
    const newText = moved.fields[position];
    return newText && newText !== defaultFields[position] ? newText : text;
  });
  return { state: { ...now, selectedNotetype: notetype, fields }, droppedCount };
}

/**
 * Returns the text of the correct options, because their letters mean nothing without the options. If the answer
 * names no option, returns the answer itself.
 */
function correctOptionTexts(state: CreateCardState): string {
  const answer = fieldOf(state, "answer");
  const rows = readMarkedOptions(fieldOf(state, "options"), answer);
  const letters = readChoiceAnswer(rows, answer);
  if (letters.length === 0) return answer;
  return rows.texts.filter((text, index) => text && letters.includes(optionLetter(index))).join("<br>");
}

const keyOf = (name: string) => name.toLowerCase().replace(/[\s_()（）-]+/g, "");
