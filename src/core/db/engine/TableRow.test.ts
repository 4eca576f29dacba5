import { expect, it } from "vitest";
import { openInMemory } from "../setup/openTestCollection";
import { aiPromptsTable, cardsTable, userNotesTable } from "../tables";
import { createTableSql, type Table } from "./Table";
import { insertStatement, mapRow, type TableRow } from "./TableRow";

async function emptyTable<Of extends Table>(table: Of) {
  const connection = await openInMemory();
  connection.run(createTableSql(table));
  return {
    insert(row: Partial<TableRow<Of>>) {
      const { sql, params } = insertStatement(table, row);
      connection.run(sql, params);
    },
    read: () => connection.rows<never>(`SELECT * FROM ${table.name}`).map((row) => mapRow(table, row)),
  };
}

it("converts times and booleans, and fills in the defaults", async () => {
  const prompts = await emptyTable(aiPromptsTable);
  const createdAt = Date.parse("2026-03-09T08:00:00.999Z");
  prompts.insert({ id: "a", name: "Story", promptTemplate: "…", autoExecute: true, createdAt, updatedAt: 0 });
  expect(prompts.read()).toEqual([
    {
      id: "a",
      scopeType: "notetype",
      targetId: "0",
      name: "Story",
      promptTemplate: "…",
      type: "single",
      chainConfig: null,
      tone: "teal",
      showPosition: "none",
      autoExecute: true,
      isSuggested: false,
      sortOrder: 0,
      createdAt: createdAt - 999,
      updatedAt: 0,
    },
  ]);
});

it("rejects a row without a required column, but lets SQLite choose the id", async () => {
  const userNotes = await emptyTable(userNotesTable);
  expect(() => userNotes.insert({ content: "Learn by heart", createdAt: 1 })).toThrow(
    "lacks nid, updated_at",
  );
  userNotes.insert({ nid: 5, content: "Learn by heart", createdAt: 1, updatedAt: 1 });
  expect(userNotes.read()).toMatchObject([{ id: 1, nid: 5 }]);
});

it("reads a table's columns from a join by their prefix", () => {
  const row = Object.fromEntries(Object.keys(cardsTable.columns).map((column) => [`c.${column}`, 3]));
  expect(mapRow(cardsTable, { id: 9, ...row }, "c")).toMatchObject({ id: 3, nid: 3 });
  expect(() => mapRow(cardsTable, { id: 9, ...row })).toThrow("lacks nid");
});
