import type { AnkiNoteField } from "./AnkiNotetype";

type WrittenField = Pick<AnkiNoteField, "name" | "id">;

const isSameField = (one: WrittenField, other: WrittenField) =>
  one.id && other.id ? one.id === other.id : one.name === other.name;

/**
 * For each field, returns the position that it had in an earlier version of the note type. A renamed field without an id
 * keeps its position.
 */
export function fieldOrigins(
  before: readonly WrittenField[],
  fields: readonly WrittenField[],
): (number | undefined)[] {
  return fields.map((field, position) => {
    const isOrigin = (at: number) => before[at] !== undefined && isSameField(before[at], field);
    // The same position first: imported types may have two fields with the same name.
    const origin = [position, ...before.keys()].find(isOrigin);
    const isTaken = fields.some((other) => before[position] && isSameField(before[position], other));
    return origin ?? (isTaken ? undefined : position);
  });
}
