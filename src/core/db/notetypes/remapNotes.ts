import { fieldSeparator } from "../AnkiNote";
import type { CollectionReader, DatabaseTransaction } from "../engine/AppDatabase";
import type { NoteId, NotetypeId } from "../ids";
import { noteSortColumns } from "../noteSortColumns";

/** For each new field, the position that its texts come from. `undefined` for a field that starts empty. */
export type FieldOrigins = readonly (number | undefined)[];

/** Called with the finished part of a long job, from 0 to 1. */
export type OnProgress = (share: number) => void;

/** Notes per batch. Progress is reported after each. */
const chunkSize = 2000;

/** Rearranges the texts of all notes of a type to match its new fields, also those from before the first edit. */
export async function remapNotes(
  transaction: DatabaseTransaction,
  mid: NotetypeId,
  origins: FieldOrigins,
  onProgress: OnProgress = () => {},
): Promise<void> {
  const total = await countNotesOf(transaction, mid);
  const hasNewFirst = origins[0] !== 0;
  const inOrder = (fields: readonly string[]) =>
    origins.map((origin) => (origin === undefined ? "" : (fields[origin] ?? "")));
  const sql = `UPDATE notes SET flds = ?, data = ?${hasNewFirst ? ", sfld = ?, csum = ?" : ""} WHERE id = ?`;
  let done = 0;
  for await (const notes of notesInChunks(transaction, mid)) {
    const changed: (string | number)[][] = [];
    for (const { id, fields, data } of notes) {
      const texts = inOrder(fields);
      const joined = texts.join(fieldSeparator);
      if (joined === fields.join(fieldSeparator) && !data) continue;
      const lastTexts = data && inOrder(data.split(fieldSeparator)).join(fieldSeparator);
      const { sfld, csum } = hasNewFirst ? noteSortColumns(texts[0] ?? "") : {};
      changed.push(hasNewFirst ? [joined, lastTexts, sfld!, csum!, id] : [joined, lastTexts, id]);
    }
    await transaction.runStatements(sql, changed);
    done += notes.length;
    onProgress(done / total);
  }
}

/** How many notes have text in a field that would be deleted. */
export async function countLostTexts(
  reader: CollectionReader,
  mid: NotetypeId,
  origins: FieldOrigins,
): Promise<number> {
  const keptPositions = new Set(origins);
  let count = 0;
  for await (const notes of notesInChunks(reader, mid))
    for (const { fields } of notes)
      if (fields.some((text, position) => text !== "" && !keptPositions.has(position))) count += 1;
  return count;
}

export async function countNotesOf(reader: CollectionReader, mid: NotetypeId): Promise<number> {
  const [row] = await reader.runSelect<{ count: number }>(
    "SELECT count(*) AS count FROM notes WHERE mid = ?",
    [mid],
  );
  return row?.count ?? 0;
}

/** Reads the notes of a type in batches, each note with the `ord` of its cards. */
export async function* notesInChunks(reader: CollectionReader, mid: NotetypeId) {
  let last = Number.MIN_SAFE_INTEGER;
  for (;;) {
    const notes = await reader.runSelect<{ id: NoteId; flds: string; data: string; ords: string }>(
      `SELECT id, flds, data, (SELECT json_group_array(ord) FROM cards WHERE nid = notes.id) AS ords
       FROM notes WHERE mid = ? AND id > ? ORDER BY id LIMIT ?`,
      [mid, last, chunkSize],
    );
    if (notes.length > 0)
      yield notes.map(({ id, flds, data, ords }) => ({
        id,
        data,
        fields: flds.split(fieldSeparator),
        ords: JSON.parse(ords) as number[],
      }));
    if (notes.length < chunkSize) return;
    last = notes.at(-1)!.id;
  }
}
