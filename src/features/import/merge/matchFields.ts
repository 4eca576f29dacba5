import type { AnkiNoteField, AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { matchAlike } from "./matchAlike";

/** How to recognize a field that was moved or renamed. Older packages have no ids. */
const likenesses: readonly ((one: AnkiNoteField, other: AnkiNoteField) => boolean)[] = [
  (one, other) => one.id !== undefined && one.id === other.id,
  (one, other) => one.name === other.name,
  (one, other) => one.id === undefined && other.id === undefined && one.ord === other.ord,
];

/** Maps the fields of one version of a note type to those of another. */
export const matchFields = (from: AnkiNotetype, to: AnkiNotetype) =>
  matchAlike(from.flds, to.flds, likenesses);
