import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import { hasClozeCards } from "../../core/db/notetypes/collectClozeOrdinals";
import { type NoteRole, noteLayout } from "../../core/db/notetypes/noteLayout";
import { optionLetter } from "../../core/text/choice";
import { revealClozes, scanClozeMarkers } from "../../core/text/cloze";
import { isBlankHtml } from "../../core/text/html";
import { type CreateCardState, freshFields, type WrittenText } from "./CreateCardState";
import { readChoiceAnswer, readMarkedOptions } from "./choiceOptions";

/**
 * Changes the note type. Each text moves to the field with the same role or name. Texts without such a field return
 * with the next note type that has one.
 */
export function selectNotetype(state: CreateCardState, next: AnkiNotetype | undefined): CreateCardState {
  const { selectedNotetype: previous, history } = state;
  const texts = writtenTexts(state);
  const others = history?.notetypes.filter((each) => each?.id !== previous?.id && each?.id !== next?.id);
  return {
    ...state,
    selectedNotetype: next,
    fields: fieldsOf(texts, next),
    history: { texts, notetypes: [...(others ?? []), previous] },
  };
}

/** Returns to the latest note type with a place for something that has none now. */
export function undoNotetypeSwitch(state: CreateCardState): CreateCardState {
  const { selectedNotetype: present, history } = state;
  if (!history) return state;
  const { texts, notetypes } = history;
  const hidden = countHidden(texts, present);
  const target = notetypes.findLastIndex((notetype) =>
    countHidden(texts, notetype).some((count, index) => count < hidden[index]!),
  );
  if (target < 0) return state;
  const undone = selectNotetype(state, notetypes[target]);
  // Otherwise, a second step would only return to the present type, and never reach an earlier one.
  const others = undone.history!.notetypes.slice(0, -1);
  return { ...undone, history: { ...undone.history!, notetypes: [present, ...others] } };
}

/** Returns how many texts and blanks have no place in the present note type. */
export const countDropped = ({ selectedNotetype, history }: CreateCardState): number =>
  history ? countHidden(history.texts, selectedNotetype).reduce((sum, count) => sum + count, 0) : 0;

/** For each text: 1 if the note type has no field for it, or else how many blanks it loses there. */
function countHidden(texts: readonly WrittenText[], notetype: AnkiNotetype | undefined): number[] {
  const shownTexts = arrange(texts, notetype);
  return texts.map((written) => {
    if (shownTexts.includes(written))
      return losesBlanks(written, notetype) ? scanClozeMarkers(written.text).length : 0;
    return isContent(written) ? 1 : 0;
  });
}

/** Returns what the learner has written, also the texts that have no field now. */
export const writtenContent = (state: CreateCardState): WrittenText[] =>
  writtenTexts(state).filter(isContent);

function isContent(written: WrittenText): boolean {
  const role = roleOfText(written);
  return role !== "addReverse" && role !== "answer" && !isBlankHtml(written.text);
}

/** Returns all texts of the note. Those that were changed since the last switch belong to the present note type. */
function writtenTexts({ selectedNotetype: notetype, fields, history }: CreateCardState): WrittenText[] {
  const before = history?.texts ?? [];
  const shownTexts = arrange(before, notetype);
  const shownFields = fieldsOf(before, notetype);
  const changed = fields.flatMap((text, position) =>
    text === shownFields[position] ? [] : { notetype, position, text },
  );
  const replaced = changed.map(({ position }) => shownTexts[position]);
  return [...before.filter((written) => !replaced.includes(written)), ...changed];
}

/**
 * Returns the text for each field of a note type: the one that was written there, or else one from a field with the
 * same role or name.
 */
function arrange(
  texts: readonly WrittenText[],
  next: AnkiNotetype | undefined,
): readonly (WrittenText | undefined)[] {
  const remaining = texts.toReversed();
  const take = (fits: (written: WrittenText) => boolean) => {
    const index = remaining.findIndex(fits);
    return index < 0 ? undefined : remaining.splice(index, 1)[0];
  };
  const arranged: (WrittenText | undefined)[] = [];
  if (!next) {
    for (const written of texts) if (!written.notetype) arranged[written.position] = written;
    return Array.from(arranged);
  }
  const places = next.flds.map(({ name }, position) => ({ name, position, role: roleOf(next, position) }));
  for (const { position } of places)
    arranged[position] = take((written) => written.notetype?.id === next.id && written.position === position);
  for (const { position, role } of places)
    arranged[position] ??=
      take((written) =>
        written.notetype ? !!role && roleOfText(written) === role : written.position === position,
      ) ?? (role === "back" ? correctOptions(texts, next, position) : undefined);
  for (const { position, name } of places)
    arranged[position] ??= take(
      ({ notetype, position: at }) => keyOf(notetype?.flds[at]?.name) === keyOf(name),
    );
  return arranged;
}

function fieldsOf(texts: readonly WrittenText[], notetype: AnkiNotetype | undefined): string[] {
  const defaults = notetype ? freshFields(notetype) : [];
  return arrange(texts, notetype).map((written, position) => {
    if (!written) return defaults[position] ?? "";
    return losesBlanks(written, notetype) ? revealClozes(written.text) : written.text;
  });
}

/** Without cloze cards, `{{c1::…}}` would be shown as text. */
const losesBlanks = ({ notetype }: WrittenText, next: AnkiNotetype | undefined): boolean =>
  notetype !== undefined && next !== undefined && hasClozeCards(notetype) && !hasClozeCards(next);

/**
 * Returns the text of the correct options, because their letters mean nothing without the options. If the answer
 * names no option, returns the answer itself.
 */
function correctOptions(
  texts: readonly WrittenText[],
  notetype: AnkiNotetype,
  position: number,
): WrittenText | undefined {
  const textOf = (role: NoteRole) => texts.findLast((written) => roleOfText(written) === role)?.text ?? "";
  const answer = textOf("answer");
  const rows = readMarkedOptions(textOf("options"), answer);
  const letters = readChoiceAnswer(rows, answer);
  const correct = rows.texts.filter((text, index) => text && letters.includes(optionLetter(index)));
  const text = letters.length === 0 ? answer : correct.join("<br>");
  return text ? { notetype, position, text } : undefined;
}

const roleOf = (notetype: AnkiNotetype, position: number) =>
  Object.entries(noteLayout(notetype).positions).find(([, at]) => at === position)?.[0] as
    | NoteRole
    | undefined;

const roleOfText = ({ notetype, position }: WrittenText) => notetype && roleOf(notetype, position);

const keyOf = (name: string | undefined) => name?.toLowerCase().replace(/[\s_()（）-]+/g, "");
