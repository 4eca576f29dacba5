import type { AnkiNotetype, AnkiTemplate } from "../../core/db/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import { cardTypePresetFor } from "./cardTypePresetFor";

/** Built-in note types are stored under one name and shown in the learner's language. */
export function notetypeDisplayName({ name, preventDeletion, originalStockKind }: AnkiNotetype): Text {
  return preventDeletion && originalStockKind > 0
    ? cardTypePresetFor(originalStockKind).title
    : { zh: name, en: name };
}

/** A built-in template is called like its note type, with a number where there are several. */
export function templateDisplayName(
  notetype: AnkiNotetype,
  { name, ord, preventDeletion }: AnkiTemplate,
): Text {
  if (!preventDeletion) return { zh: name, en: name };
  const { zh, en } = notetypeDisplayName(notetype);
  return notetype.tmpls.length === 1 ? { zh, en } : { zh: `${zh} ${ord + 1}`, en: `${en} ${ord + 1}` };
}
