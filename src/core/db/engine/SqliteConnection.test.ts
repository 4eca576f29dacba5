import { expect, it } from "vitest";
import { openInMemory } from "../setup/openTestCollection";
import type { SqlValue } from "./SqliteConnection";

it.each<[string, SqlValue, string]>([
  ["a small number", -7, "integer"],
  ["a moment in milliseconds", 1_770_000_000_000, "integer"],
  ["an id beyond what a number holds", 9_007_199_254_740_993n, "integer"],
  ["a fraction", 0.1, "real"],
  ["nothing", null, "null"],
  ["an empty text", "", "text"],
  ["a short word with umlauts", "Übergröße", "text"],
  ["characters outside the first plane", "学习 🌱".repeat(20), "text"],
  ["a text with a zero and a byte order mark", "\uFEFFa\0b", "text"],
  ["no bytes", new Uint8Array(), "blob"],
  ["some bytes", new Uint8Array([0, 255, 10]), "blob"],
])("stores and reads %s unchanged", async (_what, value, type) => {
  const connection = await openInMemory();
  const [row] = connection.rows("SELECT ?1 AS value, typeof(?1) AS type, 5 AS after", [value]);
  expect(row).toEqual({ value, type, after: 5 });
  expect([...connection.each("SELECT ? AS value", [value])]).toEqual([{ value }]);
});

it("reads more rows than fit into the initial buffer", async () => {
  const connection = await openInMemory();
  const rows = connection.rows<{ number: number; text: string }>(
    "WITH RECURSIVE n (i) AS (VALUES (1) UNION ALL SELECT i + 1 FROM n WHERE i < 999) SELECT i AS number, 'n' || i AS text FROM n",
  );
  expect(rows).toHaveLength(999);
  expect(rows[998]).toEqual({ number: 999, text: "n999" });
});

it("does not keep parameters for the next run", async () => {
  const connection = await openInMemory();
  const sql = "SELECT ?1 AS a, ?2 AS b";
  expect(connection.rows(sql, [1, 2])).toEqual([{ a: 1, b: 2 }]);
  expect(connection.rows(sql, [3])).toEqual([{ a: 3, b: null }]);
  expect(() => connection.rows(sql, [undefined as never])).toThrow("undefined");
  expect(() => connection.rows(sql, [1, 2, 3])).toThrow("range");
});
