import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { PGlite } from "@electric-sql/pglite";
import { Kysely, PostgresDialect } from "kysely";
import pg from "pg";
import { embeddedDialect } from "./EmbeddedDialect";
import { holdFolder } from "./holdFolder";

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

/** Nothing is opened before the first query. */
export function openDatabase({ databaseUrl, dataFolder }: DatabasePlace): Database {
  if (databaseUrl && databaseUrl !== inMemory) return openRealDatabase(databaseUrl);
  return new Kysely({
    dialect: embeddedDialect(async () => {
      if (databaseUrl === inMemory) return PGlite.create(embeddedOptions);
      const folder = join(dataFolder, "database");
      mkdirSync(folder, { recursive: true });
      await holdFolder(dataFolder);
      return PGlite.create(folder, embeddedOptions);
    }),
  });
}

const bigintType = 20;
const bytesType = 17;

/** Its own way goes through the bytes one by one: a picture would hold up everybody for seconds. */
const embeddedOptions = {
  serializers: { [bytesType]: (bytes: Uint8Array) => `\\x${Buffer.from(bytes).toString("hex")}` },
  parsers: { [bytesType]: (text: string) => Buffer.from(text.slice(2), "hex") },
};

function openRealDatabase(connectionString: string): Database {
  const types = {
    // As the embedded one does it: numbers of rows and things are far below the limit.
    getTypeParser: (type: number, format?: "text" | "binary") =>
      type === bigintType ? Number : pg.types.getTypeParser(type, format as "text"),
  };
  const pool = new pg.Pool({ connectionString, types });
  // A connection that breaks while nobody uses it is replaced by the next query.
  pool.on("error", (error) => console.error("A database connection broke:", error.message));
  return new Kysely({ dialect: new PostgresDialect({ pool }) });
}
