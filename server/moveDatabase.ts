import { sql } from "kysely";
import { copyDatabase } from "./database/copyDatabase";
import { migrate } from "./database/migrate";
import { inMemory, openDatabase } from "./database/openDatabase";
import { readSettings } from "./settings/settings";
import { subjects } from "./subjects";

/** For the day when one machine is not enough: brings what the embedded database has to the one in DATABASE_URL. */
async function move() {
  const { databaseUrl, dataFolder } = readSettings();
  if (!databaseUrl || databaseUrl === inMemory) {
    throw new Error("DATABASE_URL=postgres://NAME:PASSWORD@HOST/DATABASE names where to.");
  }
  const [from, to] = [
    openDatabase({ databaseUrl: undefined, dataFolder }),
    openDatabase({ databaseUrl, dataFolder }),
  ];
  for (const database of [from, to]) await migrate(database, subjects);
  const { rows } = await sql`SELECT FROM accounts LIMIT 1`.execute(to);
  if (rows.length > 0) throw new Error("There are accounts in that database already. Nothing was changed.");
  await copyDatabase({ from, to });
  console.log(
    `Everything is there. Start the server with the same DATABASE_URL from now on.\nWhat was in "${dataFolder}/database" stays until you delete it; the rest of "${dataFolder}" is still needed.`,
  );
  for (const database of [from, to]) await database.destroy();
}

move().catch((error) => {
  console.error(error.message);
  process.exit(1);
});
