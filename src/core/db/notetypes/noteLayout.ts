import { isChoiceAnswerField } from "../../text/choice";
import type { AnkiNotetype } from "./AnkiNotetype";
import { isChoice, isCloze, isImageOcclusion, isOptionalReversed } from "./notetypeKinds";

/** The role of a field in its note. */
export type NoteRole =
  "question" | "back" | "options" | "answer" | "explanation" | "addReverse" | "masks" | "picture" | "note";

/** The form in which a note is edited. `fields` lists all fields, for note types that the learner made. */
type NoteEditorKind = "sides" | "cloze" | "occlusion" | "choice" | "fields";

export interface NoteLayout {
  readonly editor: NoteEditorKind;
  /** The position of the field for each role. */
  readonly positions: Readonly<Partial<Record<NoteRole, number>>>;
  /** The positions of all other fields. A `note` field is also among them. */
  readonly extras: readonly number[];
}

/** Cached, since lists need the layout of thousands of notes. */
const layouts = new WeakMap<AnkiNotetype, NoteLayout>();

/**
 * Finds the editor and the roles of the fields. Loading, saving, previews and changing the note type all use
 * it, so that they agree.
 */
export function noteLayout(notetype: AnkiNotetype): NoteLayout {
  const cached = layouts.get(notetype);
  if (cached) return cached;
  const layout = findLayout(notetype);
  layouts.set(notetype, layout);
  return layout;
}

function findLayout(notetype: AnkiNotetype): NoteLayout {
  const { editor, positions } = mainFields(notetype);
  const mainPositions = Object.values(positions);
  const extras = notetype.flds
    .map((_, position) => position)
    .filter((position) => !mainPositions.includes(position));
  const note = extras.find((position) => noteName.test(notetype.flds[position]!.name.trim()));
  return { editor, positions: note === undefined ? positions : { ...positions, note }, extras };
}

const noteName = /^(?:extra|note|notes|comments?|remarks?|笔记|备注|补充)$/i;
const isAddReverseName = (name: string) => /^(?:add )?reversed?$|翻转/i.test(name.trim());

type MainFields = Pick<NoteLayout, "editor" | "positions">;

function mainFields(notetype: AnkiNotetype): MainFields {
  if (isImageOcclusion(notetype)) return { editor: "occlusion", positions: maskFields(notetype) };
  if (isCloze(notetype)) {
    const question = Math.max(clozeField(notetype), 0);
    const back = question + 1 < notetype.flds.length ? question + 1 : undefined;
    return { editor: "cloze", positions: { question, ...(back && { back }) } };
  }
  const choice = isChoice(notetype) && choiceFields(notetype);
  if (choice) return { editor: "choice", positions: choice };

  const positions = { question: 0, ...(notetype.flds.length > 1 && { back: 1 }) };
  const isOwn = !notetype.preventDeletion && notetype.flds.length > 2;
  const editor = isOwn ? "fields" : "sides";
  if (!isOptionalReversed(notetype)) return { editor, positions };
  const named = notetype.flds.findIndex(({ name }) => isAddReverseName(name));
  const addReverse = named < 0 ? 2 : named;
  return { editor, positions: addReverse < notetype.flds.length ? { ...positions, addReverse } : positions };
}

/** The field that the cards hide blanks of. */
function clozeField({ flds, tmpls }: AnkiNotetype): number {
  const name = /\{\{(?:[^{}]*:)?cloze:([^{}]+)\}\}/.exec(tmpls[0]?.qfmt ?? "")?.[1]?.trim();
  return flds.findIndex((field) => field.name === name);
}

function maskFields(notetype: AnkiNotetype): NoteLayout["positions"] {
  const { flds } = notetype;
  const find = (tag: number, name: RegExp) => {
    const tagged = flds.findIndex((field) => field.tag === tag);
    return tagged < 0 ? flds.findIndex((field) => name.test(field.name)) : tagged;
  };
  const masks = [find(0, /occlusion|遮罩|遮挡/i), clozeField(notetype), 0].find((position) => position >= 0)!;
  const picture = find(1, /^(?:image|picture|图片|图像)$/i);
  return { masks, picture: picture >= 0 && picture !== masks ? picture : masks === 0 ? 1 : 0 };
}

/** `undefined` if the type is called a choice, but has no such fields. They are then edited one by one. */
function choiceFields({ flds, preventDeletion }: AnkiNotetype): NoteLayout["positions"] | undefined {
  const find = (fits: (name: string) => boolean, builtIn: number) => {
    const named = flds.findIndex((field) => fits(field.name));
    return named < 0 && preventDeletion ? builtIn : named;
  };
  const options = find((name) => /\boptions$|^option$|^选项(?:列表)?$/i.test(name.trim()), 1);
  const answer = find(isChoiceAnswerField, 2);
  const explanation = find((name) => /explanation|解析/i.test(name), 3);
  const question = flds.findIndex((_, position) => ![options, answer, explanation].includes(position));
  if (options < 0 || answer < 0 || question < 0 || options === answer) return undefined;
  return { question, options, answer, ...(explanation >= 0 && { explanation }) };
}
