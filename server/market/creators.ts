import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { extname } from "node:path";
import type * as v from "valibot";
import type { marketCommand } from "../../src/core/net/contract/market";
import type { Api } from "../core/Api";
import type { Database } from "../database/openDatabase";
import { shownFileHeaders } from "./shownFileHeaders";
import type { MarketTables } from "./tables";

type NewCreator = Omit<Extract<v.InferOutput<typeof marketCommand.request>, { do: "creator" }>, "do">;

const folder = "/uploads/creators/";

/** Adds or updates a creator. Returns true if the creator is new. */
export async function saveCreator(
  database: Database<MarketTables>,
  { name, picture: file, about }: NewCreator,
): Promise<boolean> {
  const picture = file ? await readFile(file) : undefined;
  // A new picture needs a new address, because phones cache pictures for a year.
  const digest = picture && createHash("sha256").update(picture).digest("hex").slice(0, 16);
  const values = {
    ...about,
    // Null instead of an empty text: then English readers see the general one.
    ...Object.fromEntries(
      (["name_en", "title_en", "bio_en", "badge_en"] as const).flatMap((key) =>
        about[key] === "" ? [[key, null]] : [],
      ),
    ),
    ...(picture && { picture, avatar_url: `${folder}${digest}${extname(file!).toLowerCase()}` }),
  };
  return database.transaction().execute(async (transaction) => {
    const added = await transaction
      .insertInto("market_publishers")
      .values({ name, title: "", bio: "", avatar_url: "", is_verified: false })
      .onConflict((conflict) => conflict.column("name").doNothing())
      .returning("id")
      .executeTakeFirst();
    if (Object.keys(values).length > 0)
      await transaction.updateTable("market_publishers").set(values).where("name", "=", name).execute();
    return added !== undefined;
  });
}

export function servePictures(api: Api, database: Database<MarketTables>) {
  api.http.get(`${folder}:name`, async (context) => {
    const name = context.req.param("name");
    const found = await database
      .selectFrom("market_publishers")
      .select("picture")
      .where("avatar_url", "=", folder + name)
      .executeTakeFirst();
    if (!found?.picture) return context.notFound();
    return context.body(new Uint8Array(found.picture), 200, {
      ...shownFileHeaders(name),
      "Cache-Control": "public, max-age=31536000, immutable",
    });
  });
}
