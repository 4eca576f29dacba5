import { setImmediate as networkTurn } from "node:timers/promises";
import type { PGlite } from "@electric-sql/pglite";
import {
  CompiledQuery,
  type DatabaseConnection,
  type Dialect,
  type Driver,
  PostgresAdapter,
  PostgresIntrospector,
  PostgresQueryCompiler,
  type QueryResult,
} from "kysely";

/** The queries of Kysely for the PostgreSQL that runs inside this process. It opens at the first query. */
export function embeddedDialect(open: () => Promise<PGlite>): Dialect {
  return {
    createAdapter: () => new PostgresAdapter(),
    createDriver: () => new EmbeddedDriver(open),
    createIntrospector: (database) => new PostgresIntrospector(database),
    createQueryCompiler: () => new PostgresQueryCompiler(),
  };
}

const patienceMs = 30_000;
/** In milliseconds. */
const longestRow = 4;

/** There is one connection, so whoever has it makes the others wait. */
class EmbeddedDriver implements Driver {
  private connection: EmbeddedConnection | undefined;
  private lastTurn: Promise<void> = Promise.resolve();
  private endTurn = () => {};

  constructor(private readonly open: () => Promise<PGlite>) {}

  async init() {}

  async acquireConnection() {
    const before = this.lastTurn;
    let end = () => {};
    this.lastTurn = new Promise((resolve) => {
      end = resolve;
    });
    let patience: ReturnType<typeof setTimeout> | undefined;
    const tooLong = new Promise<never>((_, reject) => {
      patience = setTimeout(() => {
        // Whoever comes next still waits for the one before.
        before.then(end);
        reject(
          new Error("The connection is taken. Inside a transaction, ask the transaction, not the database."),
        );
      }, patienceMs);
    });
    await Promise.race([before, tooLong]).finally(() => clearTimeout(patience));
    try {
      if (!this.connection || this.connection.isBroken) {
        this.connection = undefined;
        this.connection = new EmbeddedConnection(await this.open());
      }
    } catch (error) {
      end();
      throw error;
    }
    this.endTurn = end;
    return this.connection;
  }

  async releaseConnection() {
    // A long row of queries would otherwise keep the process from hearing of anything new.
    setImmediate(this.endTurn);
  }

  async beginTransaction(connection: DatabaseConnection) {
    await connection.executeQuery(CompiledQuery.raw("BEGIN"));
  }

  async commitTransaction(connection: DatabaseConnection) {
    await connection.executeQuery(CompiledQuery.raw("COMMIT"));
  }

  async rollbackTransaction(connection: DatabaseConnection) {
    await connection.executeQuery(CompiledQuery.raw("ROLLBACK"));
  }

  async destroy() {
    await this.lastTurn;
    if (!this.connection?.isBroken) await this.connection?.engine.close();
  }
}

class EmbeddedConnection implements DatabaseConnection {
  /** It gave up, as on a full disk. Another question would hold up the process for ever; a new engine may get on. */
  isBroken = false;

  private lastBreak = 0;

  constructor(readonly engine: PGlite) {}

  async executeQuery<Row>({ sql, parameters }: CompiledQuery): Promise<QueryResult<Row>> {
    if (this.isBroken) throw new Error("The database has given up");
    const { rows, affectedRows } = await this.engine.query<Row>(sql, [...parameters]).catch((error) => {
      this.isBroken = /PANIC|FATAL/.test(error.severity) || error instanceof WebAssembly.RuntimeError;
      throw error;
    });
    // It answers within this thread: a row of queries would hold up everybody on the network until the last one.
    if (performance.now() - this.lastBreak > longestRow) {
      await networkTurn();
      this.lastBreak = performance.now();
    }
    return { rows, numAffectedRows: affectedRows === undefined ? undefined : BigInt(affectedRows) };
  }

  // biome-ignore lint/correctness/useYield: it only refuses
  async *streamQuery(): AsyncGenerator<never> {
    throw new Error("The embedded database gives its rows all at once");
  }
}
