import type { Database, PreparedStatement, Sqlite3Static } from "@sqlite.org/sqlite-wasm";

export type SqlValue = string | number | bigint | Uint8Array | null;

/** A result as it travels between the threads: rows one after the other in one list, which copies fast. */
export interface SelectResult {
  columns: string[];
  values: SqlValue[];
}

/** Prepared statements to keep; the app's own number a few dozen. */
const keptStatements = 96;

/** One open SQLite database with plain calls. It lives in the worker; tests hold it directly. */
export class SqliteConnection {
  private readonly statements = new Map<string, PreparedStatement>();

  constructor(
    readonly sqlite: Sqlite3Static,
    readonly raw: Database,
  ) {}

  select(sql: string, params: readonly SqlValue[] = []): SelectResult {
    return this.using(sql, params, (statement) => {
      const columns = statement.getColumnNames([]);
      const values: SqlValue[] = [];
      while (statement.step()) {
        for (let column = 0; column < columns.length; column += 1) {
          values.push(statement.get(column) as SqlValue);
        }
      }
      return { columns, values };
    });
  }

  rows<Row>(sql: string, params: readonly SqlValue[] = []): Row[] {
    return toRows<Row>(this.select(sql, params));
  }

  /** Runs a statement that gives no rows; the result is how many rows it changed. */
  run(sql: string, params: readonly SqlValue[] = []): number {
    return this.using(sql, params, (statement) => {
      statement.step();
      return this.raw.changes() as number;
    });
  }

  /** The same statement once for each list of values. */
  runMany(sql: string, paramLists: readonly (readonly SqlValue[])[]): void {
    for (const params of paramLists) this.run(sql, params);
  }

  /** All that the action writes, or nothing. */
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

  /** SQLite ends a transaction by itself after some errors, a full disk among them. */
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
    action: (statement: PreparedStatement) => Result,
  ): Result {
    const statement = this.prepared(sql);
    try {
      if (params.length > 0) statement.bind(params as SqlValue[]);
      return action(statement);
    } finally {
      // Reset also ends the read that the statement holds; a failing one reports its error once more here.
      try {
        statement.reset(params.length > 0);
      } catch {
        this.forget(sql);
      }
    }
  }

  private prepared(sql: string): PreparedStatement {
    const kept = this.statements.get(sql);
    if (kept) {
      this.statements.delete(sql);
      this.statements.set(sql, kept);
      return kept;
    }
    const statement = this.raw.prepare(sql);
    this.statements.set(sql, statement);
    const [oldest] = this.statements.keys();
    if (this.statements.size > keptStatements && oldest !== undefined) this.forget(oldest);
    return statement;
  }

  private forget(sql: string) {
    this.statements.get(sql)?.finalize();
    this.statements.delete(sql);
  }
}

export function toRows<Row>({ columns, values }: SelectResult): Row[] {
  const width = columns.length;
  const rows: Row[] = [];
  for (let start = 0; start < values.length; start += width) {
    const row: Record<string, SqlValue> = {};
    for (let column = 0; column < width; column += 1) {
      row[columns[column] as string] = values[start + column] as SqlValue;
    }
    rows.push(row as Row);
  }
  return rows;
}
