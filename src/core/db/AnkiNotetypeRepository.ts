import type { AnkiNotetype } from "./AnkiNotetype";
import type { CollectionReader, DatabaseTransaction } from "./AppDatabase";
import type { NotetypeId } from "./ids";
import { type FieldRow, mapToNotetype, type NotetypeRow, type TemplateRow } from "./mapToNotetype";
import { notetypeStatements } from "./notetypeStatements";

/** Note types as they are stored. Reads take the database or a transaction; writes take a transaction. */
export const AnkiNotetypeRepository = {
  /** The last changed first. One that cannot be read is left out. */
  getAllNotetypes: (reader: CollectionReader) => readNotetypes(reader),

  async getNotetypeById(reader: CollectionReader, id: NotetypeId): Promise<AnkiNotetype | undefined> {
    const [notetype] = await readNotetypes(reader, id);
    return notetype;
  },

  /** Puts a note type in the place of the one with its id, if there is one. Its notes stay as they are. */
  async saveNotetype(transaction: DatabaseTransaction, notetype: AnkiNotetype, now: number): Promise<void> {
    for (const { sql, params } of notetypeStatements(notetype, { now }))
      await transaction.runStatement(sql, params);
  },
};

async function readNotetypes(reader: CollectionReader, id?: NotetypeId): Promise<AnkiNotetype[]> {
  const [params, ofOne, withId] = id === undefined ? [[], "", ""] : [[id], "WHERE ntid = ?", "WHERE id = ?"];
  const [rows, fields, templates] = await Promise.all([
    reader.runSelect<NotetypeRow>(
      `SELECT * FROM notetypes ${withId} ORDER BY mtime_secs DESC, id DESC`,
      params,
    ),
    reader.runSelect<FieldRow>(`SELECT * FROM fields ${ofOne} ORDER BY ntid, ord`, params),
    reader.runSelect<TemplateRow>(`SELECT * FROM templates ${ofOne} ORDER BY ntid, ord`, params),
  ]);
  const fieldsOf = byNotetype(fields);
  const templatesOf = byNotetype(templates);
  return rows.flatMap(
    (row) => mapToNotetype(row, fieldsOf.get(row.id) ?? [], templatesOf.get(row.id) ?? []) ?? [],
  );
}

function byNotetype<Row extends { ntid: number }>(rows: readonly Row[]): Map<number, Row[]> {
  const groups = new Map<number, Row[]>();
  for (const row of rows) {
    const group = groups.get(row.ntid);
    if (group) group.push(row);
    else groups.set(row.ntid, [row]);
  }
  return groups;
}
