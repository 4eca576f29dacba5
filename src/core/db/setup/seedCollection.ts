import { inSeconds } from "../engine/inSeconds";
import { jsonBlob, readJsonBlob } from "../engine/jsonBlob";
import type { SqliteConnection } from "../engine/SqliteConnection";
import type { Table } from "../engine/Table";
import { insertStatement, type TableRow } from "../engine/TableRow";
import { defaultDeckId } from "../ids";
import { StockKind } from "../notetypes/AnkiNotetype";
import { notetypeStatements } from "../notetypes/notetypeStatements";
import { colTable, decksTable } from "../tables";
import { buildStockNotetypes, stockNotetypeForKind } from "./buildStockNotetypes";

/**
 * Writes the data that every feature relies on: the collection's row, a deck and the built-in note types.
 * Changes nothing if they exist.
 */
export function seedCollection(connection: SqliteConnection, { now }: { now: number }) {
  const seconds = inSeconds(now);
  const insert = <Of extends Table>(table: Of, row: Partial<TableRow<Of>>) => {
    const { sql, params } = insertStatement(table, row);
    connection.run(sql, params);
  };
  if (isEmpty(connection, "col"))
    insert(colTable, {
      id: 1,
      crt: seconds,
      mod: seconds,
      scm: seconds,
      ver: 18,
      dty: 0,
      usn: 0,
      ls: 0,
      conf: "{}",
      tags: "{}",
    });
  if (isEmpty(connection, "decks"))
    insert(decksTable, {
      id: defaultDeckId,
      name: "Default",
      mtimeSecs: seconds,
      usn: 0,
      common: new Uint8Array(),
      kind: new Uint8Array(),
    });
  seedStockNotetypes(connection, now);
}

const isEmpty = (connection: SqliteConnection, table: string) =>
  connection.rows(`SELECT 1 FROM ${table} LIMIT 1`).length === 0;

function seedStockNotetypes(connection: SqliteConnection, now: number) {
  // A note type without fields or templates was not written completely, and is replaced. The queries scan the
  // tables (hence the + signs): with a damaged index, rows may only seem to be missing, and the learner's own
  // templates would be overwritten.
  const completeTypes = connection.rows<{ id: number }>(
    `SELECT id FROM notetypes WHERE +id IN (SELECT +ntid FROM fields NOT INDEXED)
       AND +id IN (SELECT +ntid FROM templates NOT INDEXED)`,
  );
  const present = new Set(completeTypes.map(({ id }) => id));
  const missing = buildStockNotetypes().filter((notetype) => !present.has(notetype.id));
  for (const notetype of missing) {
    connection.transaction(() => {
      for (const { sql, params } of notetypeStatements({ ...notetype, usn: 0 }, { now }))
        connection.run(sql, params);
    });
  }
  if (missing.length > 0 && present.size > 0) repairStockClozeTemplates(connection);
}

/** Earlier versions could give the text mask the question of "type to compare". */
function repairStockClozeTemplates(connection: SqliteConnection) {
  const { id, tmpls } = stockNotetypeForKind(StockKind.cloze);
  const stored = connection.rows<{ ord: number; config: Uint8Array }>(
    "SELECT ord, config FROM templates WHERE ntid = ?",
    [id],
  );
  for (const { ord, config } of stored) {
    const template = readJsonBlob(config);
    if (!String(template.qfmt).includes("type:cloze:")) continue;
    connection.run("UPDATE templates SET config = ? WHERE ntid = ? AND ord = ?", [
      jsonBlob({ ...template, qfmt: tmpls[0]?.qfmt, afmt: tmpls[0]?.afmt }),
      id,
      ord,
    ]);
  }
}
