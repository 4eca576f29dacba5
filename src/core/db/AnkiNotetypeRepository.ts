import type { AnkiNotetype } from "./AnkiNotetype";
import type { CollectionReader, DatabaseTransaction } from "./engine/AppDatabase";
import type { SqlValue } from "./engine/SqliteConnection";
import type { Table } from "./engine/Table";
import { mapRow } from "./engine/TableRow";
import type { NotetypeId } from "./ids";
import { mapToNotetype } from "./mapToNotetype";
import { notetypeStatements } from "./notetypeStatements";
import { fieldsTable, notetypesTable, templatesTable } from "./tables";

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
  const read = async <Of extends Table>(table: Of, key: string, order: string) => {
    const [where, params] = id === undefined ? ["", []] : [`WHERE ${key} = ?`, [id]];
    const sql = `SELECT * FROM ${table.name} ${where} ORDER BY ${order}`;
    return (await reader.runSelect<Record<string, SqlValue>>(sql, params)).map((row) => mapRow(table, row));
  };
  const [notetypes, fields, templates] = await Promise.all([
    read(notetypesTable, "id", "mtime_secs DESC, id DESC"),
    read(fieldsTable, "ntid", "ntid, ord"),
    read(templatesTable, "ntid", "ntid, ord"),
  ]);
  const fieldsOf = byNotetype(fields);
  const templatesOf = byNotetype(templates);
  return notetypes.flatMap(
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
