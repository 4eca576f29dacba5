import { existsSync, mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { sql } from "kysely";
import { expect, it } from "vitest";
import { embeddedFolders, openDatabase } from "./openDatabase";

it("does not create an empty database after the data was moved to another one", async () => {
  const dataFolder = mkdtempSync(join(tmpdir(), "quorvale-moved-"));
  const { folder, moved } = embeddedFolders(dataFolder);
  mkdirSync(moved);
  const database = openDatabase({ databaseUrl: undefined, dataFolder });
  await expect(sql`SELECT 1`.execute(database)).rejects.toThrow("DATABASE_URL");
  expect(existsSync(folder)).toBe(false);
  rmSync(dataFolder, { recursive: true });
});
