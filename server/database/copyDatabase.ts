import { sql, type Transaction } from "kysely";
import type { Database } from "./openDatabase";

interface Column {
  name: string;
  type: string;
}

async function tablesOf(database: Database): Promise<Map<string, Column[]>> {
  const { rows } = await sql<Column & { table: string }>`
    SELECT relname AS table, attname AS name, format_type(atttypid, atttypmod) AS type
    FROM pg_class JOIN pg_attribute ON attrelid = pg_class.oid
    WHERE relnamespace = 'public'::regnamespace AND relkind = 'r' AND relname NOT LIKE 'kysely\\_%'
      AND attnum > 0 AND NOT attisdropped
    ORDER BY relname, attnum`.execute(database);
  const tables = new Map<string, Column[]>();
  for (const { table, ...column } of rows) tables.set(table, [...(tables.get(table) ?? []), column]);
  return tables;
}

/** Replaces the content of `to` with that of `from`, in one transaction. Both must have the same tables. */
export async function copyDatabase({ from, to }: { from: Database; to: Database }): Promise<void> {
  const tables = await tablesOf(from);
  await to.transaction().execute(async (transaction) => {
    await sql`TRUNCATE ${sql.join([...tables.keys()].map((table) => sql.table(table)))}`.execute(transaction);
    // Foreign keys are checked at the end, since a row may be copied before the one that it references.
    const { rows: foreignKeys } = await sql<{ table: string; name: string }>`
      SELECT conrelid::regclass::text AS table, conname AS name FROM pg_constraint
      WHERE contype = 'f' AND connamespace = 'public'::regnamespace`.execute(transaction);
    const setForeignKeys = async (mode: "DEFERRABLE" | "NOT DEFERRABLE") => {
      for (const { table, name } of foreignKeys) {
        await sql`ALTER TABLE ${sql.table(table)} ALTER CONSTRAINT ${sql.ref(name)} ${sql.raw(mode)}`.execute(
          transaction,
        );
      }
    };
    await setForeignKeys("DEFERRABLE");
    await sql`SET CONSTRAINTS ALL DEFERRED`.execute(transaction);
    for (const [table, columns] of tables) await copyTable(from, transaction, table, columns);
    await sql`SET CONSTRAINTS ALL IMMEDIATE`.execute(transaction);
    await setForeignKeys("NOT DEFERRABLE");

    // New ids must continue after those of the old database, including ids of deleted rows.
    const { rows: sequences } = await sql<{ name: string; last: string }>`
      SELECT sequencename AS name, last_value::text AS last FROM pg_sequences
      WHERE schemaname = 'public' AND last_value IS NOT NULL`.execute(from);
    for (const { name, last } of sequences)
      await sql`SELECT setval(${name}::regclass, ${last}::bigint)`.execute(transaction);
  });
}

/** Copies the values as text, which both databases parse in the same way. */
async function copyTable(from: Database, to: Transaction<object>, table: string, columns: Column[]) {
  const atOnce = columns.some(({ type }) => type === "bytea") ? 5 : 500;
  const texts = sql.join(columns.map(({ name }) => sql`${sql.ref(name)}::text AS ${sql.ref(name)}`));
  const names = sql.join(columns.map(({ name }) => sql.ref(name)));
  for (let last = "(0,0)"; ; ) {
    const { rows } = await sql<Record<string, string | null> & { place_: string }>`
      SELECT ctid::text AS place_, ${texts} FROM ${sql.table(table)}
      WHERE ctid > ${last}::tid ORDER BY ctid LIMIT ${sql.lit(atOnce)}`.execute(from);
    if (rows.length === 0) return;
    last = rows.at(-1)!.place_;
    const values = rows.map(
      (row) => sql`(${sql.join(columns.map(({ name, type }) => sql`${row[name]}::text::${sql.raw(type)}`))})`,
    );
    await sql`INSERT INTO ${sql.table(table)} (${names}) OVERRIDING SYSTEM VALUE VALUES ${sql.join(values)}`.execute(
      to,
    );
  }
}
