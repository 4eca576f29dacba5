import { existsSync } from "node:fs";
import { basename, join } from "node:path";
import { PGlite } from "@electric-sql/pglite";
import { type Dialect, Kysely, PostgresDialect } from "kysely";
import pg from "pg";
import { privateFolder } from "../settings/privateFolder";
import { ConnectionQueue } from "./ConnectionQueue";
import { embeddedDialect } from "./EmbeddedDialect";
import { holdFolder } from "./holdFolder";
import { openOnDisk } from "./openOnDisk";

/** Which tables there are, each subject knows of its own. */
export type Database<Tables = object> = Kysely<Tables>;

export const withTables = <Tables>(database: Database): Database<Tables> =>
  database as unknown as Database<Tables>;

/** In place of the address of a database: one that is gone when the process ends. */
export const inMemory = "memory";

interface DatabasePlace {
  /** The address of a PostgreSQL, `memory`, or nothing for the embedded one in the data folder. */
  databaseUrl: string | undefined;
  dataFolder: string;
}

/** Where the embedded database is, and what that folder is called once everything has moved to another one. */
export const embeddedFolders = (dataFolder: string) => ({
  folder: join(dataFolder, "database"),
  moved: join(dataFolder, "database-moved"),
});

const queues = new WeakMap<Database, ConnectionQueue>();

/** How long whoever asks it now will wait, in milliseconds. */
export const waitFor = (database: Database): number => queues.get(database)?.length ?? 0;

function openWithQueue(dialect: Dialect, connections: number): Database {
  const queue = new ConnectionQueue(connections);
  const database: Database = new Kysely({ dialect: queue.watch(dialect) });
  queues.set(database, queue);
  return database;
}

/** Nothing is opened before the first query. */
export function openDatabase({ databaseUrl, dataFolder }: DatabasePlace): Database {
  if (databaseUrl && databaseUrl !== inMemory) return openRealDatabase(databaseUrl);
  let held: Promise<void> | undefined;
  const dialect = embeddedDialect(async () => {
    if (databaseUrl === inMemory) return PGlite.create(embeddedOptions);
    privateFolder(dataFolder);
    held ??= holdFolder(dataFolder).catch((error) => {
      held = undefined;
      throw error;
    });
    await held;
    const { folder, moved } = embeddedFolders(dataFolder);
    if (existsSync(moved) && !existsSync(folder)) {
      // An empty one in its place would look as if everybody's data were lost.
      throw new Error(
        `The data of this server are in a PostgreSQL of your own, and DATABASE_URL does not name it. To go back to what was here before, call "${moved}" "${basename(folder)}" again.`,
      );
    }
    return openOnDisk(folder, embeddedOptions);
  });
  return openWithQueue(dialect, 1);
}

const bigintType = 20;
const bytesType = 17;

/** Its own way goes through the bytes one by one: a picture would hold up everybody for seconds. */
const embeddedOptions = {
  serializers: { [bytesType]: (bytes: Uint8Array) => `\\x${Buffer.from(bytes).toString("hex")}` },
  parsers: { [bytesType]: (text: string) => Buffer.from(text.slice(2), "hex") },
};

/** Of one process to a PostgreSQL. */
const connections = 10;
/** Far longer than any query takes. */
const patienceMs = 60_000;

/** A database that hangs is given up, with its connection: whoever asks next gets a new one. */
class ImpatientClient extends pg.Client {
  constructor(settings?: pg.ClientConfig) {
    super({ ...settings, query_timeout: patienceMs });
  }

  override query(...asked: unknown[]) {
    const answer = (super.query as (...asked: unknown[]) => Promise<unknown>)(...asked);
    answer.catch((error) => {
      if (error.message === "Query read timeout") this.end();
    });
    return answer as never;
  }
}

function openRealDatabase(connectionString: string): Database {
  const types = {
    // As the embedded one does it: numbers of rows and things are far below the limit.
    getTypeParser: (type: number, format?: "text" | "binary") =>
      type === bigintType ? Number : pg.types.getTypeParser(type, format as "text"),
  };
  const pool = new pg.Pool({
    connectionString,
    max: connections,
    types,
    Client: ImpatientClient,
    connectionTimeoutMillis: patienceMs,
  });
  // A connection that breaks while nobody uses it is replaced by the next query.
  pool.on("error", (error) => console.error("A database connection broke:", error.message));
  // One that breaks in somebody's hands fails their query. Without a listener, it would end the process too.
  pool.on("connect", (client) => client.on("error", () => {}));
  return openWithQueue(new PostgresDialect({ pool }), connections);
}
