import { type Migration, Migrator, sql } from "kysely";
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

/** Brings the tables of all subjects up to date. Several processes may start at once: one does it, the others wait. */
export async function migrate(database: Database, subjects: readonly Migrating[]): Promise<void> {
  const steps: Record<string, Migration> = {};
  for (const { name, migrations } of subjects) {
    for (const [step, statements] of Object.entries(migrations)) {
      steps[`${name} ${step}`] = {
        async up(connection) {
          for (const statement of statements) await sql.raw(statement).execute(connection);
        },
      };
    }
  }
  const migrator = new Migrator({
    db: database,
    provider: { getMigrations: async () => steps },
    // Subjects grow at different times, so their steps do not come in the order of their names.
    allowUnorderedMigrations: true,
    // For steps that have run. New ones run in the order of their letters, the tenth of a subject before its second.
    nameComparator: new Intl.Collator("en", { numeric: true }).compare,
  });
  const { error } = await migrator.migrateToLatest();
  if (error instanceof Error && /previously executed migration .* is missing/.test(error.message)) {
    throw new Error(
      "A newer version of the server has worked with these data. Install that one or a later one.",
    );
  }
  if (error) throw error;
}
