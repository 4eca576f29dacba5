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
 * Fills in what every other part takes for granted: the collection row, a deck, and the built-in note types. On a
 * collection that has them all, it only looks.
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
  // One without fields or templates is a leftover of a start that was cut short, and of no use to anybody. All rows are gone
  // through (so the + signs): to a damaged index some only seem to be missing, and the learner's own templates would be lost.
  const whole = connection.rows<{ id: number }>(
    `SELECT id FROM notetypes WHERE +id IN (SELECT +ntid FROM fields NOT INDEXED)
       AND +id IN (SELECT +ntid FROM templates NOT INDEXED)`,
  );
  const present = new Set(whole.map(({ id }) => id));
  const missing = buildStockNotetypes().filter((notetype) => !present.has(notetype.id));
  for (const notetype of missing) {
    connection.transaction(() => {
      for (const { sql, params } of notetypeStatements({ ...notetype, usn: 0 }, { now }))
        connection.run(sql, params);
    });
  }
  if (missing.length > 0 && present.size > 0) repairStockClozeTemplates(connection);
}

/** Earlier apps could give the text mask the question of the note type that compares what is typed. */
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
