import { existsSync } from "node:fs";
import { basename, join } from "node:path";
import { PGlite } from "@electric-sql/pglite";
import { type Dialect, Kysely, PostgresDialect } from "kysely";
import pg from "pg";
import { privateFolder } from "../settings/privateFolder";
import { ConnectionQueue } from "./ConnectionQueue";
import { embeddedDialect } from "./EmbeddedDialect";
import { lockFolder } from "./lockFolder";
import { openOnDisk } from "./openOnDisk";

/** Each feature only knows the types of the tables that it queries. */
export type Database<Tables = object> = Kysely<Tables>;

export const withTables = <Tables>(database: Database): Database<Tables> =>
  database as unknown as Database<Tables>;

/** The `databaseUrl` of an embedded database in memory, which is gone when the process ends. */
export const inMemory = "memory";

interface DatabasePlace {
  /** The URL of a PostgreSQL server, `memory`, or nothing for the embedded database in the data folder. */
  databaseUrl: string | undefined;
  dataFolder: string;
}

/** The folder of the embedded database, and its name after the data was moved to a PostgreSQL server. */
export const embeddedFolders = (dataFolder: string) => ({
  folder: join(dataFolder, "database"),
  moved: join(dataFolder, "database-moved"),
});

const queues = new WeakMap<Database, ConnectionQueue>();

/** Estimates how long a new request of the current caller would wait for a connection, in milliseconds. */
export const connectionWaitMs = (database: Database): number => queues.get(database)?.waitMs ?? 0;

function openWithQueue(dialect: Dialect, connections: number): Database {
  const queue = new ConnectionQueue(connections);
  const database: Database = new Kysely({ dialect: queue.wrapDialect(dialect) });
  queues.set(database, queue);
  return database;
}

/** The first query opens the database. */
export function openDatabase({ databaseUrl, dataFolder }: DatabasePlace): Database {
  if (databaseUrl && databaseUrl !== inMemory) return openPostgres(databaseUrl);
  let locked: Promise<void> | undefined;
  const dialect = embeddedDialect(async () => {
    if (databaseUrl === inMemory) return PGlite.create(embeddedOptions);
    privateFolder(dataFolder);
    locked ??= lockFolder(dataFolder).catch((error) => {
      locked = undefined;
      throw error;
    });
    await locked;
    const { folder, moved } = embeddedFolders(dataFolder);
    if (existsSync(moved) && !existsSync(folder)) {
      // An empty database would look as if all data were lost.
      throw new Error(
        `The data was moved to a PostgreSQL server. Start the server with its DATABASE_URL. To return to the data from before the move, rename "${moved}" to "${basename(folder)}".`,
      );
    }
    return openOnDisk(folder, embeddedOptions);
  });
  return openWithQueue(dialect, 1);
}

const bigintType = 20;
const bytesType = 17;

/** PGlite converts binary data byte by byte, so a picture would block the process for seconds. */
const embeddedOptions = {
  serializers: { [bytesType]: (bytes: Uint8Array) => `\\x${Buffer.from(bytes).toString("hex")}` },
  parsers: { [bytesType]: (text: string) => Buffer.from(text.slice(2), "hex") },
};

/** For one process. A PostgreSQL server allows 100 by default. */
const maxConnections = 10;
/** Far longer than any query takes. */
const timeoutMs = 60_000;

/** Closes a connection whose query has timed out, so that the next query gets a new one. */
class ClientWithTimeout extends pg.Client {
  constructor(settings?: pg.ClientConfig) {
    super({ ...settings, query_timeout: timeoutMs });
  }

  override query(...parameters: unknown[]) {
    const result = (super.query as (...parameters: unknown[]) => Promise<unknown>)(...parameters);
    result.catch((error) => {
      if (error.message === "Query read timeout") this.end();
    });
    return result as never;
  }
}

function openPostgres(connectionString: string): Database {
  const types = {
    // Returns `bigint` as a number, like PGlite does. Ids and counts are far below the limit of 2^53.
    getTypeParser: (type: number, format?: "text" | "binary") =>
      type === bigintType ? Number : pg.types.getTypeParser(type, format as "text"),
  };
  const pool = new pg.Pool({
    connectionString,
    max: maxConnections,
    types,
    Client: ClientWithTimeout,
    connectionTimeoutMillis: timeoutMs,
  });
  // The next query replaces a connection that breaks while it is idle.
  pool.on("error", (error) => console.error("An idle database connection was lost:", error.message));
  // One that breaks in use makes its query fail. Without a listener, it would also end the process.
  pool.on("connect", (client) => client.on("error", () => {}));
  return openWithQueue(new PostgresDialect({ pool }), maxConnections);
}
