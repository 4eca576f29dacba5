import type { AnkiNotetype } from "../../core/db/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import { cardTypePresetFor } from "./cardTypePresetFor";

/** Built-in note types are stored under one name and shown in the learner's language. */
export function notetypeDisplayName({ name, preventDeletion, originalStockKind }: AnkiNotetype): Text {
  return preventDeletion && originalStockKind > 0
    ? cardTypePresetFor(originalStockKind).title
    : { zh: name, en: name };
}
