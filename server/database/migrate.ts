import { sql } from "kysely";
import type { Database } from "./openDatabase";

/**
 * The migrations of a feature in their order, each a list of SQL statements. Never change one that may have
 * run on any server: add another one.
 */
export type Migrations = Readonly<Record<string, readonly string[]>>;

interface MigratedFeature {
  readonly name: string;
  readonly migrations: Migrations;
}

/**
 * Runs the pending migrations of all features. If several processes start at once, an advisory lock lets one
 * do it while the others wait. Kysely's own migrator always sorts new migrations by name, so the tenth of a
 * feature would run before its second.
 */
export async function migrate(database: Database, features: readonly MigratedFeature[]): Promise<void> {
  const pending = new Map(
    features.flatMap(({ name, migrations }) =>
      Object.entries(migrations).map(([migration, statements]) => [`${name} ${migration}`, statements]),
    ),
  );
  await database.transaction().execute(async (transaction) => {
    await sql`SELECT pg_advisory_xact_lock(3853314791062309107)`.execute(transaction);
    // Existing databases have the table with Kysely's name for it.
    await sql`CREATE TABLE IF NOT EXISTS kysely_migration (
      name varchar(255) PRIMARY KEY, timestamp varchar(255) NOT NULL
    )`.execute(transaction);
    const { rows: done } = await sql<{ name: string }>`SELECT name FROM kysely_migration`.execute(
      transaction,
    );
    for (const { name } of done)
      if (!pending.delete(name))
        throw new Error(
          "A newer version of the server has changed the database. Install that version or a later one.",
        );
    for (const [name, statements] of pending) {
      for (const statement of statements) await sql.raw(statement).execute(transaction);
      await sql`INSERT INTO kysely_migration (name, timestamp) VALUES (${name}, ${new Date().toISOString()})`.execute(
        transaction,
      );
    }
  });
}
