import type { AnkiNoteField, AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import { fieldLabel } from "../notetypes/fieldDisplayLabel";

/** What the blocks of one card side have to know about their surroundings. */
export interface TemplateContext {
  readonly fields: readonly AnkiNoteField[];
  /** What a field is called on the screen. */
  readonly labelOf: (name: string) => Text;
  /** Only cloze note types ask for blanks. */
  readonly isCloze: boolean;
  /** The question side: it cannot show itself. */
  readonly isFront: boolean;
}

export const templateContext = (notetype: AnkiNotetype, isFront: boolean): TemplateContext => ({
  fields: notetype.flds,
  labelOf: (name) => fieldLabel(notetype, name),
  isCloze: notetype.type === 1,
  isFront,
});
