import type { Database, Sqlite3Static } from "@sqlite.org/sqlite-wasm";
import { type PackedValues, ValuePacker } from "./PackedValues";
import { SqliteStatement } from "./SqliteStatement";

export type SqlValue = string | number | bigint | Uint8Array | null;

export interface SelectResult extends PackedValues {
  columns: string[];
}

/** Maximum of cached prepared statements. The app uses a few dozen. */
const maxStatements = 96;

/** A synchronous SQLite connection, for the worker and for tests. */
export class SqliteConnection {
  private readonly statements = new Map<string, SqliteStatement>();

  constructor(
    readonly sqlite: Sqlite3Static,
    readonly raw: Database,
  ) {}

  select(sql: string, params: readonly SqlValue[] = []): SelectResult {
    return this.using(sql, params, (statement) => {
      const columns = statement.columnNames();
      const values = new ValuePacker();
      while (statement.step())
        for (let column = 0; column < columns.length; column += 1) values.add(statement.read(column));
      return { columns, ...values.pack() };
    });
  }

  /** Returns one row at a time, for tables that do not fit into memory. */
  *each<Row>(sql: string, params: readonly SqlValue[] = []): Generator<Row, void> {
    const statement = this.prepare(sql);
    try {
      statement.bind(params);
      const columns = statement.columnNames();
      while (statement.step()) {
        const row: Record<string, SqlValue> = {};
        for (let column = 0; column < columns.length; column += 1)
          row[columns[column] as string] = statement.read(column);
        yield row as Row;
      }
    } finally {
      statement.finalize();
    }
  }

  /** For many rows that only have numbers. Twice as fast, since all rows share one array. */
  eachNumbers(sql: string, params: readonly SqlValue[], action: (row: readonly number[]) => void) {
    this.using(sql, params, (statement) => {
      const row = statement.columnNames().map(() => 0);
      while (statement.step()) {
        for (let column = 0; column < row.length; column += 1) row[column] = statement.readNumber(column);
        action(row);
      }
    });
  }

  rows<Row>(sql: string, params: readonly SqlValue[] = []): Row[] {
    return toRows<Row>(this.select(sql, params));
  }

  // The interface of `DatabaseTransaction`, so that the same functions run in the page and in jobs.

  async runSelect<Row>(sql: string, params?: readonly SqlValue[]): Promise<Row[]> {
    return this.rows<Row>(sql, params);
  }

  async runStatement(sql: string, params?: readonly SqlValue[]): Promise<number> {
    return this.run(sql, params);
  }

  async runStatements(sql: string, paramLists: readonly (readonly SqlValue[])[]): Promise<void> {
    this.runMany(sql, paramLists);
  }

  /** Runs a statement without result rows. Returns the number of changed rows. */
  run(sql: string, params: readonly SqlValue[] = []): number {
    return this.using(sql, params, (statement) => {
      statement.step();
      return this.raw.changes() as number;
    });
  }

  /** Runs a statement once for each list of parameters. */
  runMany(sql: string, paramLists: readonly (readonly SqlValue[])[]): void {
    this.using(sql, [], (statement) => {
      let before: readonly SqlValue[] | undefined;
      for (const params of paramLists) {
        statement.bind(params, before);
        statement.step();
        statement.rewind();
        before = params;
      }
    });
  }

  /** Commits all writes of the action, or none. */
  transaction<Result>(action: () => Result): Result {
    this.run("BEGIN IMMEDIATE");
    try {
      const result = action();
      this.run("COMMIT");
      return result;
    } catch (error) {
      this.rollback();
      throw error;
    }
  }

  /** Rolls back an open transaction. SQLite ends it by itself after some errors, such as a full disk. */
  rollback() {
    const capi = this.sqlite.capi as typeof this.sqlite.capi & {
      sqlite3_get_autocommit(database: Database): number;
    };
    if (!capi.sqlite3_get_autocommit(this.raw)) this.run("ROLLBACK");
  }

  close() {
    for (const statement of this.statements.values()) statement.finalize();
    this.statements.clear();
    this.raw.close();
  }

  private using<Result>(
    sql: string,
    params: readonly SqlValue[],
    action: (statement: SqliteStatement) => Result,
  ): Result {
    const statement = this.prepared(sql);
    try {
      statement.bind(params);
      return action(statement);
    } finally {
      if (!statement.reset()) this.forget(sql);
    }
  }

  private prepared(sql: string): SqliteStatement {
    const cached = this.statements.get(sql);
    if (cached) {
      this.statements.delete(sql);
      this.statements.set(sql, cached);
      return cached;
    }
    const statement = this.prepare(sql);
    this.statements.set(sql, statement);
    const [oldest] = this.statements.keys();
    if (this.statements.size > maxStatements && oldest !== undefined) this.forget(oldest);
    return statement;
  }

  private prepare(sql: string): SqliteStatement {
    return new SqliteStatement(this.sqlite, this.raw, this.raw.prepare(sql));
  }

  private forget(sql: string) {
    this.statements.get(sql)?.finalize();
    this.statements.delete(sql);
  }
}

export function toRows<Row>({ columns, numbers, others }: SelectResult): Row[] {
  // Copying a complete row is three times as fast as adding its members one by one.
  const empty = Object.fromEntries(columns.map((column): [string, SqlValue] => [column, null]));
  const rows: Row[] = [];
  let nextOther = 0;
  for (let start = 0; start < numbers.length; start += columns.length) {
    const row = { ...empty };
    for (let index = 0; index < columns.length; index += 1) {
      const number = numbers[start + index] as number;
      row[columns[index] as string] = Number.isNaN(number) ? (others[nextOther++] as SqlValue) : number;
    }
    rows.push(row as Row);
  }
  return rows;
}
