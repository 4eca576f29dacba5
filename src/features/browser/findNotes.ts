import { fieldSeparator } from "../../core/db/AnkiNote";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { NoteId, NotetypeId } from "../../core/db/ids";
import { type Condition, joinConditions, textCondition } from "./conditions";

export interface NoteQuery {
  readonly searchText: string;
  /** `undefined` matches all types, an empty list none. */
  readonly notetypeIds?: readonly NotetypeId[];
}

export interface NoteListItem {
  readonly id: NoteId;
  readonly mid: NotetypeId;
  /** Epoch seconds. */
  readonly mod: number;
  readonly flds: readonly string[];
  readonly tags: string;
  readonly cardCount: number;
}

function noteCondition({ searchText, notetypeIds }: NoteQuery) {
  const conditions: Condition[] = [];
  // The "+" keeps SQLite from using the index on `mid`, so that it reads the notes in the order of `mod`.
  if (notetypeIds) conditions.push(["+mid IN (SELECT value FROM json_each(?))", JSON.stringify(notetypeIds)]);
  if (searchText !== "") conditions.push(textCondition(searchText));
  return joinConditions(conditions);
}

/** Returns the last changed notes first, starting after the note `after`. */
export async function findNotes(
  reader: CollectionReader,
  query: NoteQuery,
  { limit, after }: { limit: number; after?: NoteListItem },
): Promise<NoteListItem[]> {
  const { sql, params } = noteCondition(query);
  const rows = await reader.runSelect<{ flds: string } & Omit<NoteListItem, "flds">>(
    `SELECT id, mid, mod, flds, tags, (SELECT count(*) FROM cards WHERE nid = notes.id) AS cardCount
     FROM notes WHERE ${after ? "(mod, id) < (?, ?) AND " : ""}${sql} ORDER BY mod DESC, id DESC LIMIT ?`,
    [...(after ? [after.mod, after.id] : []), ...params, limit],
  );
  return rows.map((row) => ({ ...row, flds: row.flds.split(fieldSeparator) }));
}

/** Returns those of `ids` that match the query. */
export async function findNotesAmong(
  reader: CollectionReader,
  query: NoteQuery,
  ids: readonly NoteId[],
): Promise<NoteId[]> {
  const { sql, params } = noteCondition(query);
  const rows = await reader.runSelect<{ id: NoteId }>(
    `SELECT id FROM notes WHERE id IN (SELECT value FROM json_each(?)) AND ${sql}`,
    [JSON.stringify(ids), ...params],
  );
  return rows.map((row) => row.id);
}

export async function countNotes(reader: CollectionReader, query: NoteQuery): Promise<number> {
  const { sql, params } = noteCondition(query);
  const [row] = await reader.runSelect<{ count: number }>(
    `SELECT count(*) AS count FROM notes WHERE ${sql}`,
    params,
  );
  return row?.count ?? 0;
}
