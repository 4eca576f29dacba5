import { readFileSync } from "node:fs";
import { describe, expect, it, vi } from "vitest";
import { jsonBlob, readJsonBlob } from "../engine/jsonBlob";
import type { SqliteConnection } from "../engine/SqliteConnection";
import { allTables } from "../tables";
import { buildStockNotetypes } from "./buildStockNotetypes";
import { migrateSchema, schemaVersion, upgrade, upgrades } from "./migrateSchema";
import { openInMemory } from "./openTestCollection";
import { prepareCollection } from "./prepareCollection";

const now = Date.parse("2026-03-09T08:00:00Z");

/** The schema as version 10 created it. All later tables and columns must come from migrations. */
const version10 = readFileSync(new URL("./version10.sql", import.meta.url), "utf8")
  .trim()
  .split("\n");
const olderVersions = Array.from({ length: schemaVersion - 1 }, (_, index) => index + 1);

/** Opens a collection as the app of that version left it, with one note. */
async function openOlder(version: number): Promise<SqliteConnection> {
  const connection = await openInMemory();
  for (const statement of version10) connection.run(statement);
  for (const { before, create = [], add } of upgrades.filter(({ before }) => before <= 10)) {
    if (before <= version) continue;
    const [table, ...columns] = add ?? [];
    // Skips tables that are created by a later migration.
    if (!upgrades.some((upgrade) => upgrade.before > version && table && upgrade.create?.includes(table)))
      for (const column of columns) connection.run(`ALTER TABLE "${table!.name}" DROP COLUMN "${column}"`);
    for (const { name } of create) connection.run(`DROP TABLE "${name}"`);
  }
  upgrade(connection, 10, version);
  connection.run(`INSERT INTO notes (id, guid, mid, mod, usn, tags, flds, sfld, csum, flags, data)
    VALUES (1, 'a', 2, 0, -1, '', 'hello', '007', 0, 0, '')`);
  connection.run(`PRAGMA user_version = ${version}`);
  return connection;
}

/** Lists schema and contents, one line each. Columns are sorted by name, since migrations append new ones. */
function contents(connection: SqliteConnection): string[] {
  const lists = [
    "SELECT type, name FROM sqlite_schema ORDER BY type, name",
    ...allTables.map(
      ({ name }) =>
        `SELECT '${name}', name, type, "notnull", dflt_value, pk FROM pragma_table_info('${name}') ORDER BY name`,
    ),
    "PRAGMA user_version",
    "SELECT * FROM col",
    "SELECT id, name FROM decks",
    "SELECT id, name, mtime_secs, CAST(config AS TEXT) AS config FROM notetypes ORDER BY id",
    "SELECT ntid, ord, name, CAST(config AS TEXT) AS config FROM fields ORDER BY ntid, ord",
    "SELECT ntid, ord, name, CAST(config AS TEXT) AS config FROM templates ORDER BY ntid, ord",
  ];
  return lists.flatMap((sql) => connection.rows(sql).map((row) => JSON.stringify(row)));
}

/** Simulates that the app is killed at a statement. Uncommitted writes are rolled back. */
function killAtStatement(connection: SqliteConnection, count: number, action: () => void): boolean {
  const { run } = connection;
  let remaining = count;
  const silence = vi.spyOn(console, "error").mockReturnValue();
  connection.run = (sql, params) => {
    remaining -= 1;
    if (remaining <= 0) throw new Error("killed");
    return run.call(connection, sql, params);
  };
  try {
    action();
  } catch {}
  silence.mockRestore();
  connection.run = run;
  connection.rollback();
  return remaining <= 0;
}

/**
 * Interrupts the first start at each statement in turn. The second start must always have the same result.
 */
async function expectCompleteAfterAnyKill(
  open: () => Promise<SqliteConnection>,
  start: (connection: SqliteConnection) => void,
) {
  const undisturbed = await open();
  start(undisturbed);
  const whole = contents(undisturbed);
  for (let statement = 1; ; statement += 1) {
    const connection = await open();
    const wasKilled = killAtStatement(connection, statement, () => start(connection));
    start(connection);
    expect(contents(connection)).toEqual(whole);
    connection.close();
    if (!wasKilled) return expect(statement).toBeGreaterThan(8);
  }
}

it("is complete after an interrupted first start", { timeout: 30_000 }, () =>
  expectCompleteAfterAnyKill(openInMemory, (connection) => prepareCollection(connection, { now })),
);

it.each(olderVersions)("is complete after an interrupted migration from version %i", (version) =>
  expectCompleteAfterAnyKill(() => openOlder(version), migrateSchema),
);

it.each(olderVersions)(
  "migrates version %i to the schema of a new collection, and keeps its notes",
  async (version) => {
    const upgraded = await openOlder(version);
    prepareCollection(upgraded, { now });
    const fresh = await openInMemory();
    prepareCollection(fresh, { now });
    expect(contents(upgraded)).toEqual(contents(fresh));
    expect(upgraded.rows("SELECT flds, sfld FROM notes")).toEqual([{ flds: "hello", sfld: "007" }]);
  },
);

it("keeps the icons that existing decks had by position", async () => {
  const connection = await openOlder(11);
  connection.run(`INSERT INTO decks (id, name, mtime_secs, usn, common, kind) SELECT column1, column2, 0, -1, x'', x''
    FROM (VALUES (1, 'Default'), (7, 'Art'), (8, 'Art::Music'), (5, 'Zoology'), (9, 'Maths'))`);
  migrateSchema(connection);
  expect(connection.rows("SELECT name FROM decks WHERE face IS NOT NULL ORDER BY face")).toEqual([
    { name: "Zoology" },
    { name: "Art" },
    { name: "Maths" },
  ]);
});

it("keeps the version number of a newer app", async () => {
  const connection = await openInMemory();
  prepareCollection(connection, { now });
  connection.run(`PRAGMA user_version = ${schemaVersion + 3}`);
  prepareCollection(connection, { now });
  expect(connection.rows("PRAGMA user_version")).toEqual([{ user_version: schemaVersion + 3 }]);
});

describe("the seed data", () => {
  const [basic, , cloze] = buildStockNotetypes();
  const templateOf = (connection: SqliteConnection, id: number) =>
    readJsonBlob(
      connection.rows<{ config: Uint8Array }>("SELECT config FROM templates WHERE ntid = ?", [id])[0]!.config,
    );

  it("is written once, and restores the default deck only if there is no other", async () => {
    const connection = await openInMemory();
    prepareCollection(connection, { now });
    const before = contents(connection);
    prepareCollection(connection, { now: now + 60_000 });
    expect(contents(connection)).toEqual(before);
    connection.run("UPDATE decks SET id = 5, name = 'French'");
    prepareCollection(connection, { now });
    expect(connection.rows("SELECT id, name FROM decks")).toEqual([{ id: 5, name: "French" }]);
    connection.run("DELETE FROM decks");
    prepareCollection(connection, { now });
    expect(connection.rows("SELECT id, name FROM decks")).toEqual([{ id: 1, name: "Default" }]);
  });

  it.each(["notetypes WHERE id", "fields WHERE ntid", "templates WHERE ntid"])(
    "completes a built-in note type that lacks its %s",
    async (part) => {
      const connection = await openInMemory();
      prepareCollection(connection, { now });
      const whole = contents(connection);
      connection.run(`DELETE FROM ${part} = ?`, [basic!.id]);
      prepareCollection(connection, { now });
      expect(contents(connection)).toEqual(whole);
    },
  );

  it("restores the question of the text mask, and keeps the rest of its template", async () => {
    const connection = await openInMemory();
    prepareCollection(connection, { now });
    const spoilt = { ...templateOf(connection, cloze!.id), qfmt: "{{type:cloze:Text}}", bqfmt: "short" };
    connection.run("UPDATE templates SET config = ? WHERE ntid = ?", [jsonBlob(spoilt), cloze!.id]);
    connection.run("DELETE FROM notetypes WHERE id = ?", [basic!.id]);
    prepareCollection(connection, { now });
    expect(templateOf(connection, cloze!.id)).toMatchObject({ qfmt: "{{cloze:Text}}", bqfmt: "short" });
  });
});

it.each(["fields", "templates"])(
  "keeps changed note types if the index of their %s is damaged",
  async (name) => {
    const before = await openInMemory();
    prepareCollection(before, { now });
    before.run("UPDATE templates SET config = 'changed by the learner'");
    const types = "SELECT * FROM templates NOT INDEXED";
    const [{ page }] = before.rows<{ page: number }>(
      "SELECT rootpage AS page FROM sqlite_schema WHERE name = ?",
      [`sqlite_autoindex_${name}_1`],
    ) as [{ page: number }];
    const file = before.sqlite.capi.sqlite3_js_db_export(before.raw);
    // Overwrites half a page, as failing storage does. The rest looks like an empty index.
    file.fill(0, page * 8192 - 4096, page * 8192);
    const after = await openInMemory(file);
    prepareCollection(after, { now });
    expect(after.rows(types)).toEqual(before.rows(types));
  },
);
