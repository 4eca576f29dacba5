import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import type { DraftField } from "./AiCardDraft";

const frontName = /front|question|问题|正面|text|单词/;
const backName = /back|answer|答案|背面|释义/;

export interface DraftSides {
  readonly front?: DraftField;
  readonly back?: DraftField;
  readonly others: readonly DraftField[];
}

/** Finds the question and the answer among the fields, by their names or else by their order. */
export function sidesOf(fields: readonly DraftField[]): DraftSides {
  const find = (name: RegExp, excluded?: DraftField) =>
    fields.find((field) => field !== excluded && name.test(field.name.toLowerCase()));
  const front = find(frontName) ?? fields[0];
  const back = find(backName, front) ?? fields.find((field) => field !== front);
  return { front, back, others: fields.filter((field) => field !== front && field !== back) };
}

/**
 * Returns the texts in the order of the note type's fields. A text without a matching field is added to the
 * question or the answer, so that nothing is lost.
 */
export function placeTexts(notetype: AnkiNotetype, fields: readonly DraftField[]): string[] {
  const plain = (name: string) => name.trim().toLowerCase();
  const fieldFor = ({ name }: DraftField) => {
    const exact = notetype.flds.findIndex((field) => field.name === name);
    return exact < 0 ? notetype.flds.findIndex((field) => plain(field.name) === plain(name)) : exact;
  };
  const texts = notetype.flds.map(() => "");
  const add = (position: number, text: string) => {
    texts[position] = [texts[position], text].filter(Boolean).join("<br>");
  };
  for (const field of fields) if (fieldFor(field) >= 0) add(fieldFor(field), field.text);

  const { question = 0, back = question } = noteLayout(notetype).positions;
  const { front } = sidesOf(fields);
  for (const field of fields)
    if (fieldFor(field) < 0) add(field === front && !texts[question] ? question : back, field.text);
  return texts;
}
