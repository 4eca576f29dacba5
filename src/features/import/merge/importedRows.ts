import type { SqlValue } from "../../../core/db/engine/SqliteConnection";

/** A row of a package's database. Some apps write every column as text. */
export type ImportedRow = Readonly<Record<string, SqlValue | undefined>>;

const zeros = (names: string) => Object.fromEntries(names.split(" ").map((name) => [name, 0]));
const cardIntegers = {
  ...zeros("id nid did ord mod type queue due ivl reps lapses left odue odid flags"),
  usn: -1,
  factor: 2500,
};
const noteIntegers = { ...zeros("id mid mod csum flags"), usn: -1 };

/** A table of a package, with the columns that all packages have. The collection's own may have more. */
export interface PackageTable {
  readonly name: string;
  readonly integers: readonly string[];
  readonly texts: readonly string[];
}

export const packageCards: PackageTable = {
  name: "cards",
  integers: Object.keys(cardIntegers),
  texts: ["data"],
};
export const packageNotes: PackageTable = {
  name: "notes",
  integers: Object.keys(noteIntegers),
  texts: ["guid", "tags", "flds", "sfld", "data"],
};

/** Parses the integers of a row. Invalid ones get their default value. */
function withIntegers(row: ImportedRow, integers: Readonly<Record<string, number>>): ImportedRow {
  const integerEntries = Object.entries(integers)
    .filter(([name]) => typeof row[name] === "string")
    .map(([name, fallback]) => [name, integerOf(row[name]) ?? fallback]);
  return { ...row, ...Object.fromEntries(integerEntries) };
}

function withTexts(row: ImportedRow, names: readonly string[]): ImportedRow {
  const textEntries = names
    .filter((name) => row[name] !== undefined && row[name] !== null)
    .map((name) => [name, textOf(row[name])]);
  return { ...row, ...Object.fromEntries(textEntries) };
}

function textOf(value: SqlValue | undefined): string {
  return value instanceof Uint8Array ? new TextDecoder().decode(value) : String(value ?? "");
}

function integerOf(value: SqlValue | undefined): number | undefined {
  const text = textOf(value).trim();
  return /^[+-]?\d+$/.test(text) ? Number(text) : undefined;
}

const day = 86_400;
/** The year 5138. A later time must be in milliseconds. */
const maxSeconds = 100_000_000_000;

/**
 * Returns when a note was changed, in epoch seconds. Some programs store milliseconds. If a clock was ahead,
 * the note would stay at the top of the list, so it gets the creation date of the package's collection, which
 * is the same for each import.
 */
export function changeTime(mod: number, { created, now }: { created: number; now: number }): number {
  const time = mod > maxSeconds ? Math.floor(mod / 1000) : mod;
  return time <= now + day ? time : Math.min(created, now);
}

export function normalizeImportedCardMap(row: ImportedRow): ImportedRow {
  return withTexts(withIntegers(row, cardIntegers), ["data"]);
}

export function normalizeImportedNoteMap(row: ImportedRow): ImportedRow {
  return withTexts(withIntegers(row, noteIntegers), ["guid", "tags", "sfld", "data"]);
}
