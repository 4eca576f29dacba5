import type { AppDatabase, JobKey } from "../src/core/db/engine/AppDatabase";
import type { SqliteConnection } from "../src/core/db/engine/SqliteConnection";

/**
 * Compares the app's time for a task with the least that the same work can take. Both are measured in turn,
 * in one run, on a collection of 100,000 cards (`fixture.ts`).
 *
 * To measure something new, write `NAME.bench.ts` with a list of benches, and add it to `benches.ts`. `npm
 * run bench` runs all of them, `npm run bench -- decks` those with "decks" in their name.
 */
export interface Bench {
  /** Starts with the area, such as "decks: the cards of one deck". */
  name: string;
  /** Runs in the page, as in the app. */
  app(database: AppDatabase): Promise<unknown>;
  /** Runs in the database worker on the bare connection: the least work for the same result. */
  floor(connection: SqliteConnection): unknown;
  /** SQL that reverts what a run has written, so that each run starts with the same data. Not measured. */
  undo?: string;
  /** How often each side runs. The median counts. The default is 9. */
  rounds?: number;
  /** Runs in a new database worker, as when the app starts. The first query is several times slower. */
  isFirst?: boolean;
  /** Returns more lines about the times, printed below the result. */
  steps?(times: Pick<BenchResult, "app" | "floor">): string[];
}

/** For work without the database: both sides run in the page, and return their time in milliseconds. */
export interface PageBench {
  name: string;
  app(): Promise<number>;
  floor(): Promise<number>;
  rounds: number;
}

/** Times in milliseconds. */
export interface BenchResult {
  name: string;
  app: number;
  floor: number;
  /** More lines about the app's time, printed below the result. */
  steps?: string[];
}

/** Runs the floor of a bench in the worker, and returns the time that it took there. */
export const runFloor: JobKey<{ name: string }, number> = { name: "bench.floor" };
export const runUndo: JobKey<{ name: string }, void> = { name: "bench.undo" };
export const fillFixture: JobKey<{ now: number }, void> = { name: "bench.fillFixture" };

/** Steps through all rows and reads each value, without using it. */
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
