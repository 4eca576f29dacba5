import { sql } from "kysely";
import type { Database } from "./openDatabase";

/**
 * The steps by which the tables of a subject came to be, in order, each a list of SQL statements. A step that anybody
 * may have run never changes again: add another one.
 */
export type Migrations = Readonly<Record<string, readonly string[]>>;

interface Migrating {
  readonly name: string;
  readonly migrations: Migrations;
}

/**
 * Brings the tables of all subjects up to date. Several processes may start at once: one does it, the others wait. Kysely's own
 * migrator sorts new steps by their letters, whatever it is told: the tenth of a subject would come before its second.
 */
export async function migrate(database: Database, subjects: readonly Migrating[]): Promise<void> {
  const steps = new Map(
    subjects.flatMap(({ name, migrations }) =>
      Object.entries(migrations).map(([step, statements]) => [`${name} ${step}`, statements]),
    ),
  );
  await database.transaction().execute(async (changing) => {
    // Databases in use have the table under the name that Kysely gives it.
    await sql`SELECT pg_advisory_xact_lock(3853314791062309107)`.execute(changing);
    await sql`CREATE TABLE IF NOT EXISTS kysely_migration (
      name varchar(255) PRIMARY KEY, timestamp varchar(255) NOT NULL
    )`.execute(changing);
    const { rows: done } = await sql<{ name: string }>`SELECT name FROM kysely_migration`.execute(changing);
    for (const { name } of done)
      if (!steps.delete(name))
        throw new Error(
          "A newer version of the server has worked with these data. Install that one or a later one.",
        );
    for (const [name, statements] of steps) {
      for (const statement of statements) await sql.raw(statement).execute(changing);
      await sql`INSERT INTO kysely_migration (name, timestamp) VALUES (${name}, ${new Date().toISOString()})`.execute(
        changing,
      );
    }
  });
}
