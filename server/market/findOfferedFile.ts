import { sql } from "kysely";
import type { Database } from "../database/openDatabase";
import type { MarketTables } from "./tables";

/** Finds the newest release of a deck that has this file. `size` is the file's, in bytes. */
export const findOfferedFile = (
  database: Database<MarketTables>,
  { deckId, name }: { deckId: number; name: string },
) =>
  database
    .selectFrom("market_files")
    .innerJoin("market_releases as release", "release.id", "release_id")
    .select(["release.id", sql<number>`sum(length(content))`.as("size")])
    .where("deck_id", "=", deckId)
    .where("name", "=", name)
    .groupBy("release.id")
    .orderBy("release.id", "desc")
    .limit(1)
    .executeTakeFirst();
