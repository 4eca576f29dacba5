import { sql } from "kysely";
import { expect, it } from "vitest";
import { type Migrations, migrate } from "./migrate";
import { inMemory, openDatabase } from "./openDatabase";

it("runs each migration once, the tenth after the second, and refuses the data of a newer server", async () => {
  const database = openDatabase({ databaseUrl: inMemory, dataFolder: "" });
  const before: Migrations = {
    "1 pets": ["CREATE TABLE pets (name text)"],
    "2 ages": ["ALTER TABLE pets ADD age integer"],
  };
  const after = { ...before, "10 Rex": ["INSERT INTO pets (name, age) VALUES ('Rex', 3)"] };
  const run = (migrations: Migrations) => migrate(database, [{ name: "pets", migrations }]);
  for (const migrations of [after, after]) await run(migrations);
  await expect(run(before)).rejects.toThrow("newer version");
  expect((await sql`SELECT * FROM pets`.execute(database)).rows).toEqual([{ name: "Rex", age: 3 }]);
  await database.destroy();
});
