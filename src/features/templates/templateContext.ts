import type { AnkiNoteField, AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import { fieldLabel } from "../notetypes/fieldDisplayLabel";

/** What the blocks of a card side need to know about the template. */
export interface TemplateContext {
  readonly fields: readonly AnkiNoteField[];
  /** Returns the name of a field in the learner's language. */
  readonly labelOf: (name: string) => Text;
  /** Only cloze note types have blanks. */
  readonly isCloze: boolean;
  /** The front cannot contain itself (`{{FrontSide}}`). */
  readonly isFront: boolean;
}

export const templateContext = (notetype: AnkiNotetype, isFront: boolean): TemplateContext => ({
  fields: notetype.flds,
  labelOf: (name) => fieldLabel(notetype, name),
  isCloze: notetype.type === 1,
  isFront,
});
