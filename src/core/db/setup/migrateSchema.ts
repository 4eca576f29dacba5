import { deckSeparator } from "../../text/deckNames";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { addColumnSql, createTableSql, type Table } from "../engine/Table";
import { defaultDeckId } from "../ids";
import { isStubborn } from "../isStubborn";
import { isMastered } from "../masteredInterval";
import {
  aiChatMessagesTable,
  aiChatSessionsTable,
  aiPromptsTable,
  allTables,
  deckMarketLinkTable,
  decksTable,
  noteAiExpansionsTable,
  revlogTable,
  templateBeautifyConfigsTable,
  userNotesTable,
} from "../tables";

export const schemaVersion = 13;

/** Migrations. Each entry upgrades a collection that is older than version `before`. */
export const upgrades: readonly {
  before: number;
  create?: Table[];
  add?: [Table, ...string[]];
  change?: string;
}[] = [
  { before: 2, create: [userNotesTable] },
  { before: 3, create: [noteAiExpansionsTable] },
  { before: 4, create: [aiChatSessionsTable, aiChatMessagesTable] },
  { before: 5, create: [aiPromptsTable] },
  { before: 6, add: [aiPromptsTable, "is_suggested"] },
  { before: 7, create: [templateBeautifyConfigsTable] },
  { before: 8, add: [templateBeautifyConfigsTable, "orig_qfmt", "orig_afmt", "orig_css"] },
  { before: 9, create: [deckMarketLinkTable] },
  {
    before: 10,
    // Until then, this option had no effect, and new cards came in the order they were added. They still do.
    change: `UPDATE deck_config SET config = CAST(json_set(CAST(config AS TEXT), '$.newConfig.order', 0) AS BLOB)
      WHERE json_valid(CAST(config AS TEXT))`,
  },
  { before: 11, add: [revlogTable, "is_extra"] },
  { before: 12, add: [decksTable, "face", "cover"] },
  {
    before: 12,
    // Until then, a deck's position in the list determined its icon.
    change: `UPDATE decks SET face = place FROM (
        SELECT id AS deck, row_number() OVER (ORDER BY id) - 1 AS place FROM decks
        WHERE id <> ${defaultDeckId} AND instr(name, '${deckSeparator}') = 0)
      WHERE id = deck`,
  },
  // Some packages stored `mod` in milliseconds, so their notes stayed at the top of the list.
  { before: 13, change: "UPDATE notes SET mod = mod / 1000 WHERE mod > 100000000000" },
];

/** For lookups by other columns than the key. Without them, every rating would scan the review log. */
export const indexes = [
  'CREATE INDEX IF NOT EXISTS "cards_nid" ON "cards" ("nid")',
  'CREATE INDEX IF NOT EXISTS "cards_did_queue_due" ON "cards" ("did", "queue", "due")',
  // If the interval changes, the index needs a new name. Existing collections would keep the old one.
  `CREATE INDEX IF NOT EXISTS "cards_mastered" ON "cards" ("did", "ivl") WHERE ${isMastered}`,
  `CREATE INDEX IF NOT EXISTS "cards_leech" ON "cards" ("id") WHERE ${isStubborn}`,
  'CREATE INDEX IF NOT EXISTS "revlog_cid" ON "revlog" ("cid", "id")',
  'CREATE INDEX IF NOT EXISTS "revlog_missed" ON "revlog" ("cid") WHERE "ease" = 1',
  'CREATE INDEX IF NOT EXISTS "notes_mid" ON "notes" ("mid")',
  'CREATE INDEX IF NOT EXISTS "notes_mod" ON "notes" ("mod")',
  'CREATE INDEX IF NOT EXISTS "notes_guid" ON "notes" ("guid")',
];

/** Gives a new top-level deck the first free icon (`face`), which it keeps when others are added or deleted. */
export const triggers = ["INSERT", "UPDATE OF name"].map(
  (
    event,
  ) => `CREATE TRIGGER IF NOT EXISTS "decks_face_${event.slice(0, 6).toLowerCase()}" AFTER ${event} ON decks
    WHEN new.face IS NULL AND new.id <> ${defaultDeckId} AND instr(new.name, '${deckSeparator}') = 0
    BEGIN
      UPDATE decks SET face = (
        SELECT min(free) FROM (SELECT 0 AS free UNION ALL SELECT face + 1 FROM decks WHERE face IS NOT NULL)
        WHERE free NOT IN (SELECT face FROM decks WHERE face IS NOT NULL))
      WHERE id = new.id;
    END`,
);

/**
 * Migrates a file to the current schema. Runs in one transaction together with the version number, so that an
 * interrupted start changes nothing. A file from a newer app keeps its version number.
 */
export function migrateSchema(connection: SqliteConnection) {
  connection.transaction(() => {
    const [{ user_version: version }] = connection.rows<{ user_version: number }>("PRAGMA user_version") as [
      { user_version: number },
    ];
    if (version === 0) for (const table of allTables) connection.run(createTableSql(table));
    else if (version < schemaVersion) upgrade(connection, version);
    if (version < schemaVersion) connection.run(`PRAGMA user_version = ${schemaVersion}`);
    for (const sql of [...indexes, ...triggers]) connection.run(sql);
  });
}

export function upgrade(connection: SqliteConnection, version: number, to = schemaVersion) {
  for (const { before, create = [], add, change } of upgrades) {
    if (version >= before || before > to) continue;
    for (const table of create) connection.run(createTableSql(table));
    if (change) connection.run(change);
    if (!add) continue;
    const [table, ...columns] = add;
    const present = new Set(
      connection.rows<{ name: string }>(`PRAGMA table_info("${table.name}")`).map((column) => column.name),
    );
    for (const column of columns) if (!present.has(column)) connection.run(addColumnSql(table, column));
  }
}
