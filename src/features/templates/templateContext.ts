import type { AnkiNoteField, AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";

/** What the blocks of one card side have to know about their surroundings. */
export interface TemplateContext {
  readonly fields: readonly AnkiNoteField[];
  /** Only cloze note types ask for blanks. */
  readonly isCloze: boolean;
  /** The question side: it cannot show itself. */
  readonly isFront: boolean;
}

export const templateContext = ({ flds, type }: AnkiNotetype, isFront: boolean): TemplateContext => ({
  fields: flds,
  isCloze: type === 1,
  isFront,
});
