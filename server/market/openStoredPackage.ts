import { openAsBlob } from "node:fs";
import { appendFile, mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Database } from "../database/openDatabase";
import { type MarketTables, packageName } from "./tables";

/** Copies a deck's package to a temporary file while `read` runs. A large one would not fit into memory. */
export async function openStoredPackage<Result>(
  database: Database<MarketTables>,
  deckId: number,
  read: (file: Blob) => Promise<Result>,
): Promise<Result> {
  const { release } = await database
    .selectFrom("market_releases")
    .where("deck_id", "=", deckId)
    .select((by) => by.fn.max("id").as("release"))
    .executeTakeFirstOrThrow();
  const folder = await mkdtemp(join(tmpdir(), "deck-"));
  const file = join(folder, packageName);
  try {
    for (let part = 0; ; part += 1) {
      const found = await database
        .selectFrom("market_files")
        .select("content")
        .where("release_id", "=", release)
        .where("name", "=", packageName)
        .where("part", "=", part)
        .executeTakeFirst();
      if (!found) return await read(await openAsBlob(file));
      await appendFile(file, found.content);
    }
  } finally {
    await rm(folder, { recursive: true });
  }
}
