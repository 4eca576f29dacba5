import { defaultDeckId } from "./ids";
import type { SqliteConnection } from "./SqliteConnection";

/** Fills in what every other part takes for granted: the collection row and a default deck. */
export function seedCollection(connection: SqliteConnection, { now }: { now: number }) {
  const seconds = Math.floor(now / 1000);
  connection.transaction(() => {
    connection.run(
      `INSERT INTO col (id, crt, mod, scm, ver, dty, usn, ls, conf, tags)
       SELECT 1, ?1, ?1, ?1, 18, 0, 0, 0, '{}', '{}' WHERE NOT EXISTS (SELECT 1 FROM col)`,
      [seconds],
    );
    connection.run(
      `INSERT INTO decks (id, name, mtime_secs, usn, common, kind)
       SELECT ?, 'Default', ?, 0, x'', x'' WHERE NOT EXISTS (SELECT 1 FROM decks)`,
      [defaultDeckId, seconds],
    );
  });
}
