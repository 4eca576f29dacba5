import type { AnkiNotetype } from "../../core/db/AnkiNotetype";
import { isChoice, isOptionalReversed } from "../../core/db/notetypeKinds";

/** What the editor knows the fields of a note by, in the order of the note type. The rest are its further fields. */
export type FieldRole = "front" | "back" | "options" | "answer" | "explanation" | "addReverse" | "note";

/** Loading, saving and switching the note type all go by this one table. */
export function fieldLayout(notetype: AnkiNotetype): readonly FieldRole[] {
  if (!notetype.preventDeletion && notetype.flds.length > 2) return ["front", "back"];
  if (isChoice(notetype)) return ["front", "options", "answer", "explanation", "note"];
  return isOptionalReversed(notetype) ? ["front", "back", "addReverse", "note"] : ["front", "back", "note"];
}
