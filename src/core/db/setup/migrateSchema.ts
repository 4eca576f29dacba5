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

/** What each version added to the one before it. */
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
    // New cards have always come in their order, whatever the options of their deck said. They still do.
    change: `UPDATE deck_config SET config = CAST(json_set(CAST(config AS TEXT), '$.newConfig.order', 0) AS BLOB)
      WHERE json_valid(CAST(config AS TEXT))`,
  },
  { before: 11, add: [revlogTable, "is_extra"] },
  { before: 12, add: [decksTable, "face", "cover"] },
  {
    before: 12,
    // Until then, a deck's place in the list said which face it has.
    change: `UPDATE decks SET face = place FROM (
        SELECT id AS deck, row_number() OVER (ORDER BY id) - 1 AS place FROM decks
        WHERE id <> ${defaultDeckId} AND instr(name, '${deckSeparator}') = 0)
      WHERE id = deck`,
  },
  // Some packages told the time of a change in milliseconds: their notes stayed above all others.
  { before: 13, change: "UPDATE notes SET mod = mod / 1000 WHERE mod > 100000000000" },
];

/**
 * The ways in which the app looks rows up by something else than their key. Without them, every rating would read
 * the whole review log.
 */
export const indexes = [
  'CREATE INDEX IF NOT EXISTS "cards_nid" ON "cards" ("nid")',
  'CREATE INDEX IF NOT EXISTS "cards_did_queue_due" ON "cards" ("did", "queue", "due")',
  // With another interval it needs another name, or collections in use would keep the old one.
  `CREATE INDEX IF NOT EXISTS "cards_mastered" ON "cards" ("did", "ivl") WHERE ${isMastered}`,
  `CREATE INDEX IF NOT EXISTS "cards_leech" ON "cards" ("id") WHERE ${isStubborn}`,
  'CREATE INDEX IF NOT EXISTS "revlog_cid" ON "revlog" ("cid", "id")',
  'CREATE INDEX IF NOT EXISTS "revlog_missed" ON "revlog" ("cid") WHERE "ease" = 1',
  'CREATE INDEX IF NOT EXISTS "notes_mid" ON "notes" ("mid")',
  'CREATE INDEX IF NOT EXISTS "notes_mod" ON "notes" ("mod")',
  'CREATE INDEX IF NOT EXISTS "notes_guid" ON "notes" ("guid")',
];

/**
 * A deck that is nobody's part takes the first free face, whoever makes it or moves it there, and keeps it when others come
 * and go.
 */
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
 * Brings a new or older file to the current schema, in one transaction with its version number: a start that is
 * cut short leaves the file as it was. A file from a newer app keeps its own number.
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
