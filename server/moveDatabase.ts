import { renameSync } from "node:fs";
import { sql } from "kysely";
import { copyDatabase } from "./database/copyDatabase";
import { migrate } from "./database/migrate";
import { embeddedFolders, inMemory, openDatabase } from "./database/openDatabase";
import { checkedSettings } from "./settings/checkedSettings";
import { subjects } from "./subjects";

/** For the day when one machine is not enough: brings what the embedded database has to the one in DATABASE_URL. */
async function move() {
  const { databaseUrl, dataFolder } = checkedSettings();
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
  for (const database of [from, to]) await database.destroy();
  const { folder, moved } = embeddedFolders(dataFolder);
  renameSync(folder, moved);
  console.log(
    `Everything is there. Start the server with the same DATABASE_URL from now on, also as a service.\nWhat was here is in "${moved}" until you delete it; the rest of "${dataFolder}" is still needed.`,
  );
}

move().catch((error) => {
  console.error(error.message);
  process.exit(1);
});
