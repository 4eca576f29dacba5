import type { AppDatabase, JobKey } from "../src/core/db/engine/AppDatabase";
import type { SqliteConnection } from "../src/core/db/engine/SqliteConnection";

/**
 * What the app takes for a piece of work, next to the least that the same work can take. Both are measured in turn, in
 * one run, on a collection of 100,000 cards (`ground.ts`).
 *
 * To measure something of yours, write `NAME.bench.ts` with a list of benches and add it to `benches.ts`.
 * `npm run bench` runs all of them, `npm run bench -- decks` those with "decks" in their name.
 */
export interface Bench {
  /** Area first: "decks: the cards of one deck". */
  name: string;
  /** In the page, as the app does it. */
  app(database: AppDatabase): Promise<unknown>;
  /** In the database's worker, on the bare connection: the same rows by plain SQL, the same bytes unzipped. */
  floor(connection: SqliteConnection): unknown;
  /** SQL that takes back what a run wrote, so that the next one finds the same ground. Not measured. */
  undo?: string;
  /** How often each side runs; the median counts. */
  rounds?: number;
  /** In a thread of the database that has just begun, as home meets it: the first time takes several times as long. */
  isFirst?: boolean;
  /** What else the times say: printed below, a line each. */
  steps?(times: Pick<BenchResult, "app" | "floor">): string[];
}

/** For work without data: both sides run in the page, and give the milliseconds that count. */
export interface PageBench {
  name: string;
  app(): Promise<number>;
  floor(): Promise<number>;
  rounds: number;
}

/** Milliseconds. */
export interface BenchResult {
  name: string;
  app: number;
  floor: number;
  /** What the time of the app went into, where it is known: printed below, a line each. */
  steps?: string[];
}

/** Runs the floor of a bench in the worker; the result is the time that it took there. */
export const runFloor: JobKey<{ name: string }, number> = { name: "bench.floor" };
export const runUndo: JobKey<{ name: string }, void> = { name: "bench.undo" };
export const fillGround: JobKey<{ now: number }, void> = { name: "bench.fillGround" };

/** Steps through all rows and reads each value, and does nothing with them. */
export function readAll(
  connection: SqliteConnection,
  sql: string,
  params: readonly (string | number)[] = [],
) {
  const { wasm } = connection.sqlite;
  const engine = wasm.exports;
  const statement = connection.raw.prepare(sql);
  const { pointer, columnCount } = statement;
  const decoder = new TextDecoder();
  if (params.length > 0) statement.bind(params as (string | number)[]);
  while (engine.sqlite3_step(pointer) === 100) {
    for (let column = 0; column < columnCount; column += 1) {
      if (engine.sqlite3_column_type(pointer, column) === 3) {
        const start = engine.sqlite3_column_text(pointer, column);
        decoder.decode(wasm.heap8u().subarray(start, start + engine.sqlite3_column_bytes(pointer, column)));
      } else engine.sqlite3_column_double(pointer, column);
    }
  }
  statement.finalize();
}
