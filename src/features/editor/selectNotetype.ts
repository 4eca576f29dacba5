import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { hasClozeCards } from "../../core/db/notetypes/collectClozeOrdinals";
import { type NoteRole, noteLayout } from "../../core/db/notetypes/noteLayout";
import { optionLetter } from "../../core/text/choice";
import { revealClozes, scanClozeMarkers } from "../../core/text/cloze";
import { isBlankHtml } from "../../core/text/html";
import { type CreateCardState, fieldOf, freshFields } from "./CreateCardState";
import { readChoiceAnswer, readOptions } from "./choiceOptions";

export interface Switched {
  readonly state: CreateCardState;
  /** How many texts have no field in the new note type. */
  readonly dropped: number;
}

/** Changes the note type. Each text moves to the field with the same role or name. */
export function selectNotetype(state: CreateCardState, next: AnkiNotetype): Switched {
  const { selectedNotetype: before, fields } = state;
  if (!before) {
    const carried = next.flds.map((_, position) => fields[position] ?? "");
    const dropped = fields.slice(next.flds.length).filter((text) => !isBlankHtml(text)).length;
    return { state: { ...state, selectedNotetype: next, fields: carried }, dropped };
  }
  const from = noteLayout(before).positions;
  const taken = new Set<number>();
  const take = (position: number | undefined) => {
    if (position === undefined || position < 0 || taken.has(position)) return undefined;
    taken.add(position);
    return fields[position];
  };
  const roles = new Map(
    Object.entries(noteLayout(next).positions).map(([role, position]) => [position, role as NoteRole]),
  );
  const fresh = freshFields(next);
  const carried = next.flds.map((_, position) => {
    const role = roles.get(position);
    if (role === "back" && from.options !== undefined) return rightOptions(state);
    return role && take(from[role]);
  });
  for (const [position, { name }] of next.flds.entries())
    carried[position] ??= take(before.flds.findIndex((field) => keyOf(field.name) === keyOf(name)));

  // Without cloze cards, `{{c1::…}}` would be shown as text.
  const losesBlanks = hasClozeCards(before) && !hasClozeCards(next);
  const blanks = losesBlanks ? carried.flatMap((text) => scanClozeMarkers(text ?? "")).length : 0;
  const isLost = (text: string, position: number) =>
    !taken.has(position) && position !== from.addReverse && position !== from.answer && !isBlankHtml(text);
  return {
    state: {
      ...state,
      selectedNotetype: next,
      fields: fresh.map((text, position) => {
        const kept = carried[position] ?? text;
        return losesBlanks ? revealClozes(kept) : kept;
      }),
    },
    dropped: fields.filter(isLost).length + blanks,
  };
}

/**
 * Undoes a change of the note type, but keeps text that was typed since. `dropped` counts such texts without
 * a field in the old note type.
 */
export function undoNotetypeSwitch(
  switched: Switched,
  before: CreateCardState,
  now: CreateCardState,
): Switched {
  const { selectedNotetype: notetype } = before;
  if (!notetype) return { state: before, dropped: 0 };
  const typed = now.fields.map((text, position) => (text === switched.state.fields[position] ? "" : text));
  const { state: carried, dropped } = selectNotetype({ ...now, fields: typed }, notetype);
  const fresh = freshFields(notetype);
  const fields = before.fields.map((text, position) => {
    const since = carried.fields[position];
    return since && since !== fresh[position] ? since : text;
  });
  return { state: { ...now, selectedNotetype: notetype, fields }, dropped };
}

/** Returns the text of the correct options, because their letters mean nothing without the options. */
function rightOptions(state: CreateCardState): string {
  const rows = readOptions(fieldOf(state, "options"));
  const right = readChoiceAnswer(rows, fieldOf(state, "answer"));
  return rows.texts.filter((text, index) => text && right.includes(optionLetter(index))).join("<br>");
}

const keyOf = (name: string) => name.toLowerCase().replace(/[\s_()（）-]+/g, "");
