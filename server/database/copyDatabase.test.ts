import { sql } from "kysely";
import { expect, it } from "vitest";
import { addFirstDecks } from "../market/firstDecks/addFirstDecks";
import type { MarketTables } from "../market/tables";
import { openTestServer } from "../openTestServer";
import { serverFeatures } from "../serverFeatures";
import { copyDatabase } from "./copyDatabase";
import { migrate } from "./migrate";
import { inMemory, openDatabase, withTables } from "./openDatabase";

it("replaces the content of another database, where new ids continue after the old ones", async () => {
  const { database: from, clock } = await openTestServer();
  await addFirstDecks(withTables<MarketTables>(from), clock.now());
  await sql`INSERT INTO accounts (username, password_hash) VALUES ('anna', ''), ('小明', '')`.execute(from);
  await sql`DELETE FROM accounts WHERE username = '小明'`.execute(from);
  // Moves the parent categories behind the children that reference them.
  await sql`UPDATE market_categories SET position = 9 WHERE parent_id IS NULL`.execute(from);

  const to = openDatabase({ databaseUrl: inMemory, dataFolder: "" });
  await migrate(to, serverFeatures);
  await sql`INSERT INTO market_categories (name_zh, name_en, emoji, position) VALUES ('', 'Old', '', 1)`.execute(
    to,
  );
  await copyDatabase({ from, to });

  const contentOf = async (database: typeof to) =>
    (
      await sql`SELECT
        (SELECT json_agg(c ORDER BY id) FROM market_categories c) AS categories,
        (SELECT json_agg(d ORDER BY id) FROM market_decks d) AS decks,
        (SELECT md5(string_agg(content, '' ORDER BY release_id, name, part)) FROM market_files) AS files,
        (SELECT json_agg(a) FROM accounts a) AS accounts,
        (SELECT secret FROM token_secret) AS secret`.execute(database)
    ).rows;
  expect(await contentOf(to)).toEqual(await contentOf(from));
  const next = sql<{
    id: number;
  }>`INSERT INTO accounts (username, password_hash) VALUES ('ben', '') RETURNING id`;
  expect((await next.execute(to)).rows).toEqual([{ id: 3 }]);
  await to.destroy();
});
