import type { JobKey } from "../engine/AppDatabase";
import { databaseJob } from "../engine/DatabaseServer";
import { indexes } from "./migrateSchema";

/** The answer is whether nothing is damaged any more. */
export const rebuildIndexes: JobKey<undefined, boolean> = { name: "rebuildIndexes" };

/** Indexes say nothing that the tables do not. Where only they are damaged, nothing is lost. */
export const rebuildIndexesJob = databaseJob(rebuildIndexes, (_, { write }) =>
  write((connection) => {
    try {
      // To drop one, SQLite would have to read it. So it is forgotten, and its pages stay unused.
      connection.run("PRAGMA writable_schema = ON");
      connection.run("DELETE FROM sqlite_schema WHERE type = 'index' AND sql IS NOT NULL");
      connection.run("PRAGMA writable_schema = RESET");
      for (const sql of indexes) connection.run(sql);
    } catch (error) {
      // The old ones come back, and SQLite has to hear of it.
      connection.rollback();
      connection.run("PRAGMA writable_schema = RESET");
      throw error;
    }
    const damaged = connection.rows(
      "SELECT 1 FROM sqlite_schema, pragma_quick_check(name) WHERE type = 'table' AND quick_check <> 'ok' LIMIT 1",
    );
    return damaged.length === 0;
  }),
);
