import { type CamelCase, camelCase } from "../../text/keyCase";
import type { SqlValue } from "./SqliteConnection";
import { type Column, type ColumnType, insertSql, type Table } from "./Table";

interface Values {
  integer: number;
  boolean: boolean;
  text: string;
  blob: Uint8Array;
  /** Epoch milliseconds. The table stores seconds. */
  dateTime: number;
}

/** A row in the app's types, with names in camelCase. */
export type TableRow<Of extends Table> = {
  readonly [Name in keyof Of["columns"] & string as CamelCase<Name>]: Of["columns"][Name] extends Column<
    infer Type,
    infer Nullable
  >
    ? Values[Type] | (true extends Nullable ? null : never)
    : never;
};

export interface Statement {
  readonly sql: string;
  readonly params: readonly SqlValue[];
}

/**
 * Converts a complete row. With the prefix "n", it reads the columns "n.id", "n.name" and so on of a join.
 */
export function mapRow<Of extends Table>(
  { name, columns }: Of,
  row: Readonly<Record<string, SqlValue>>,
  prefix?: string,
): TableRow<Of> {
  const members = Object.entries(columns).map(([column, { type, nullable }]) => {
    const value = row[prefix === undefined ? column : `${prefix}.${column}`] ?? null;
    if (value === null && !nullable) throw new Error(`A row of ${name} lacks ${column}`);
    return [camelCase(column), value === null ? null : fromSql(value, type)];
  });
  return Object.fromEntries(members) as TableRow<Of>;
}

function fromSql(value: SqlValue, type: ColumnType) {
  if (type === "boolean") return value === 1;
  return type === "dateTime" ? Number(value) * 1000 : value;
}

function toSql(value: unknown, type: ColumnType): SqlValue {
  if (value === null) return null;
  if (type === "boolean") return value ? 1 : 0;
  return type === "dateTime" ? Math.floor(Number(value) / 1000) : (value as SqlValue);
}

/** Missing members get the column's default. Throws if there is none. */
export function insertStatement<Of extends Table>(
  table: Of,
  row: Partial<TableRow<Of>>,
  mode?: Parameters<typeof insertSql>[2],
): Statement {
  const values = row as Readonly<Record<string, unknown>>;
  const columns = Object.entries(table.columns).map(([column, declared]) => ({
    column,
    declared,
    value: values[camelCase(column)],
  }));
  const missing = columns.filter(
    ({ column, declared, value }) => value === undefined && isRequired(table, column, declared),
  );
  if (missing.length > 0)
    throw new Error(`A new row of ${table.name} lacks ${missing.map(({ column }) => column).join(", ")}`);
  const present = columns.filter(({ value }) => value !== undefined);
  return {
    sql: insertSql(
      table,
      present.map(({ column }) => column),
      mode,
    ),
    params: present.map(({ value, declared }) => toSql(value, declared.type)),
  };
}

/** If the primary key is a single integer, SQLite chooses a missing one. */
function isRequired({ primaryKey }: Table, column: string, declared: Column): boolean {
  const isRowId = declared.type === "integer" && primaryKey.length === 1 && primaryKey[0] === column;
  return !declared.nullable && declared.default === undefined && !isRowId;
}
