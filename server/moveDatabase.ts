import { renameSync } from "node:fs";
import { sql } from "kysely";
import { copyDatabase } from "./database/copyDatabase";
import { migrate } from "./database/migrate";
import { embeddedFolders, inMemory, openDatabase } from "./database/openDatabase";
import { serverFeatures } from "./serverFeatures";
import { readSettingsOrExit } from "./settings/readSettingsOrExit";

/** For `npm run move`: copies the embedded database to the PostgreSQL in DATABASE_URL. */
async function move() {
  const { databaseUrl, dataFolder } = readSettingsOrExit();
  if (!databaseUrl || databaseUrl === inMemory) {
    throw new Error("Set the target, as in DATABASE_URL=postgres://NAME:PASSWORD@HOST/DATABASE");
  }
  const [from, to] = [
    openDatabase({ databaseUrl: undefined, dataFolder }),
    openDatabase({ databaseUrl, dataFolder }),
  ];
  for (const database of [from, to]) await migrate(database, serverFeatures);
  const { rows } = await sql`SELECT FROM accounts LIMIT 1`.execute(to);
  if (rows.length > 0)
    throw new Error("The database in DATABASE_URL already has accounts. Nothing was changed.");
  await copyDatabase({ from, to });
  for (const database of [from, to]) await database.destroy();
  const { folder, moved } = embeddedFolders(dataFolder);
  renameSync(folder, moved);
  console.log(
    `The database was copied. Start the server with the same DATABASE_URL from now on, also as a service.\nThe old database is in "${moved}" until you delete it. The rest of "${dataFolder}" is still needed.`,
  );
}

move().catch((error) => {
  console.error(error.message);
  process.exit(1);
});
