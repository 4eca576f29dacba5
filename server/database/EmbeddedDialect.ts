import { setImmediate as yieldToEventLoop } from "node:timers/promises";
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

/** Kysely's dialect for PGlite, the PostgreSQL inside this process. The first query opens it. */
export function embeddedDialect(open: () => Promise<PGlite>): Dialect {
  return {
    createAdapter: () => new PostgresAdapter(),
    createDriver: () => new EmbeddedDriver(open),
    createIntrospector: (database) => new PostgresIntrospector(database),
    createQueryCompiler: () => new PostgresQueryCompiler(),
  };
}

const timeoutMs = 30_000;
/** Queries may block the event loop for this long before other work gets a chance. */
const maxBlockMs = 4;

/** PGlite has a single connection, which a mutex protects. */
class EmbeddedDriver implements Driver {
  private connection: EmbeddedConnection | undefined;
  private lastRelease: Promise<void> = Promise.resolve();
  private release = () => {};

  constructor(private readonly open: () => Promise<PGlite>) {}

  async init() {}

  async acquireConnection() {
    const previousRelease = this.lastRelease;
    let release = () => {};
    this.lastRelease = new Promise((resolve) => {
      release = resolve;
    });
    let timer: ReturnType<typeof setTimeout> | undefined;
    const timeout = new Promise<never>((_, reject) => {
      timer = setTimeout(() => {
        // The next request still has to wait for the current one.
        previousRelease.then(release);
        reject(
          new Error(
            "The database connection is in use. Inside a transaction, query the transaction, not the database.",
          ),
        );
      }, timeoutMs);
    });
    await Promise.race([previousRelease, timeout]).finally(() => clearTimeout(timer));
    try {
      if (!this.connection || this.connection.isBroken) {
        this.connection = undefined;
        this.connection = new EmbeddedConnection(await this.open());
      }
    } catch (error) {
      release();
      throw error;
    }
    this.release = release;
    return this.connection;
  }

  async releaseConnection() {
    // Not immediately: a long series of queries would keep the event loop from handling new requests.
    setImmediate(this.release);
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
    await this.lastRelease;
    if (!this.connection?.isBroken) await this.connection?.engine.close();
  }
}

class EmbeddedConnection implements DatabaseConnection {
  /** PGlite has crashed, for example on a full disk. Its next query would hang. A new instance may work. */
  isBroken = false;

  private lastYield = 0;

  constructor(readonly engine: PGlite) {}

  async executeQuery<Row>({ sql, parameters }: CompiledQuery): Promise<QueryResult<Row>> {
    if (this.isBroken) throw new Error("The embedded database has crashed");
    const { rows, affectedRows } = await this.engine.query<Row>(sql, [...parameters]).catch((error) => {
      this.isBroken = /PANIC|FATAL/.test(error.severity) || error instanceof WebAssembly.RuntimeError;
      throw error;
    });
    // PGlite runs in this thread. Without pauses, a series of queries would block all network traffic.
    if (performance.now() - this.lastYield > maxBlockMs) {
      await yieldToEventLoop();
      this.lastYield = performance.now();
    }
    return { rows, numAffectedRows: affectedRows === undefined ? undefined : BigInt(affectedRows) };
  }

  // biome-ignore lint/correctness/useYield: it only throws
  async *streamQuery(): AsyncGenerator<never> {
    throw new Error("The embedded database cannot stream rows");
  }
}
