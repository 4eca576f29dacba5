/** The type of a column. Date-times are stored in epoch seconds, booleans as 0 and 1. */
export type ColumnType = "integer" | "boolean" | "text" | "blob" | "dateTime";

export interface Column<Type extends ColumnType = ColumnType, Nullable extends boolean = boolean> {
  readonly type: Type;
  readonly nullable: Nullable;
  /** SQL for the default value. */
  readonly default?: string;
  readonly autoIncrement?: boolean;
}

export interface Table<Columns extends Record<string, Column> = Record<string, Column>> {
  readonly name: string;
  /** The keys are SQL names, in the order of the table. */
  readonly columns: Columns;
  readonly primaryKey: readonly string[];
}

interface ColumnOptions {
  default?: string;
  autoIncrement?: boolean;
}

const column =
  <Type extends ColumnType>(type: Type) =>
  (options: ColumnOptions = {}): Column<Type, false> => ({ type, nullable: false, ...options });

export const integer = column("integer");
export const boolean = column("boolean");
export const text = column("text");
export const blob = column("blob");
export const dateTime = column("dateTime");

export function nullable<Type extends ColumnType>(of: Column<Type, false>): Column<Type, true> {
  return { ...of, nullable: true };
}

export function table<const Columns extends Record<string, Column>>(
  name: string,
  columns: Columns,
  primaryKey: readonly (keyof Columns & string)[],
): Table<Columns> {
  return { name, columns, primaryKey };
}

const sqlTypes: Record<ColumnType, string> = {
  integer: "INTEGER",
  boolean: "INTEGER",
  text: "TEXT",
  blob: "BLOB",
  dateTime: "INTEGER",
};

function columnSql(name: string, { type, nullable, default: preset, autoIncrement }: Column): string {
  return [
    `"${name}" ${sqlTypes[type]} ${nullable ? "NULL" : "NOT NULL"}`,
    preset === undefined ? "" : ` DEFAULT ${preset}`,
    autoIncrement ? " PRIMARY KEY AUTOINCREMENT" : "",
    type === "boolean" ? ` CHECK ("${name}" IN (0, 1))` : "",
  ].join("");
}

export function createTableSql({ name, columns, primaryKey }: Table): string {
  const lines = Object.entries(columns).map(([column, declared]) => columnSql(column, declared));
  const ownKey = Object.values(columns).some((declared) => declared.autoIncrement);
  if (!ownKey) lines.push(`PRIMARY KEY (${primaryKey.map((column) => `"${column}"`).join(", ")})`);
  return `CREATE TABLE IF NOT EXISTS "${name}" (${lines.join(", ")});`;
}

export function addColumnSql({ name, columns }: Table, column: string): string {
  const declared = columns[column];
  if (!declared) throw new Error(`Table ${name} has no column ${column}`);
  return `ALTER TABLE "${name}" ADD COLUMN ${columnSql(column, declared)};`;
}

export function insertSql(
  into: Table,
  columns: readonly string[],
  mode: "INSERT" | "INSERT OR REPLACE" | "INSERT OR IGNORE" = "INSERT",
) {
  const names = columns.map((column) => `"${column}"`).join(", ");
  return `${mode} INTO "${into.name}" (${names}) VALUES (${columns.map(() => "?").join(", ")})`;
}

interface SqlTypes {
  integer: number;
  boolean: 0 | 1;
  text: string;
  blob: Uint8Array;
  dateTime: number;
}

/** A complete row as SELECT returns it, for `runSelect<SqlRow<typeof cardsTable>>`. */
export type SqlRow<Of extends Table> = {
  -readonly [Name in keyof Of["columns"]]: Of["columns"][Name] extends Column<infer Type, infer Nullable>
    ? SqlTypes[Type] | (true extends Nullable ? null : never)
    : never;
};
