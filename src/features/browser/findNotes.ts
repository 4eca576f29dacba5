import { fieldSeparator } from "../../core/db/AnkiNote";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { SqlValue } from "../../core/db/engine/SqliteConnection";
import type { NoteId, NotetypeId } from "../../core/db/ids";

export interface NoteQuery {
  readonly searchText: string;
  /** All types without it, none for an empty list. */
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

/** On rows of `notes`. The sort field is the first field again, without the tags that may break its words. */
export function holdsText(text: string): [sql: string, ...values: string[]] {
  const patterns = spellingsOf(text).map((spelling) => `%${spelling}%`);
  return [
    `(${patterns.map(() => "notes.flds LIKE ? OR notes.sfld LIKE ?").join(" OR ")})`,
    ...patterns.flatMap((pattern) => [pattern, pattern]),
  ];
}

/**
 * How a note may write what is looked for. LIKE takes A and a for the same letter, but no others: Übung has to be asked for
 * beside übung. And fields are HTML, where a "<" is `&lt;`.
 */
function spellingsOf(text: string): string[] {
  const lower = text.toLowerCase();
  const cases = [text, lower, lower.charAt(0).toUpperCase() + lower.slice(1), text.toUpperCase()];
  const spellings = cases.flatMap((spelling) => {
    const escaped = spelling.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
    return [spelling, escaped, escaped.replaceAll(">", "&gt;")];
  });
  const seenByLike = (spelling: string) => spelling.replace(/[A-Z]/g, (letter) => letter.toLowerCase());
  return [...new Set(spellings.map(seenByLike))];
}

function conditionOf({ searchText, notetypeIds }: NoteQuery): { sql: string; params: SqlValue[] } {
  const parts: [sql: string, ...values: SqlValue[]][] = [];
  // The "+" leaves the notes in the order of their change, which has an index of its own.
  if (notetypeIds) parts.push(["+mid IN (SELECT value FROM json_each(?))", JSON.stringify(notetypeIds)]);
  if (searchText !== "") parts.push(holdsText(searchText));
  return {
    sql: parts.map(([sql]) => sql).join(" AND ") || "1",
    params: parts.flatMap(([, ...values]) => values),
  };
}

/** The last changed first, beginning after the note `after`. */
export async function findNotes(
  reader: CollectionReader,
  query: NoteQuery,
  { limit, after }: { limit: number; after?: NoteListItem },
): Promise<NoteListItem[]> {
  const { sql, params } = conditionOf(query);
  const rows = await reader.runSelect<{ flds: string } & Omit<NoteListItem, "flds">>(
    `SELECT id, mid, mod, flds, tags, (SELECT count(*) FROM cards WHERE nid = notes.id) AS cardCount
     FROM notes WHERE ${after ? "(mod, id) < (?, ?) AND " : ""}${sql} ORDER BY mod DESC, id DESC LIMIT ?`,
    [...(after ? [after.mod, after.id] : []), ...params, limit],
  );
  return rows.map((row) => ({ ...row, flds: row.flds.split(fieldSeparator) }));
}

/** Those of these notes that the query finds. */
export async function findNotesAmong(
  reader: CollectionReader,
  query: NoteQuery,
  ids: readonly NoteId[],
): Promise<NoteId[]> {
  const { sql, params } = conditionOf(query);
  const rows = await reader.runSelect<{ id: NoteId }>(
    `SELECT id FROM notes WHERE id IN (SELECT value FROM json_each(?)) AND ${sql}`,
    [JSON.stringify(ids), ...params],
  );
  return rows.map((row) => row.id);
}

export async function countNotes(reader: CollectionReader, query: NoteQuery): Promise<number> {
  const { sql, params } = conditionOf(query);
  const [row] = await reader.runSelect<{ count: number }>(
    `SELECT count(*) AS count FROM notes WHERE ${sql}`,
    params,
  );
  return row?.count ?? 0;
}
