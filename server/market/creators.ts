import { createHash } from "node:crypto";
import { readFile } from "node:fs/promises";
import { extname } from "node:path";
import type * as v from "valibot";
import type { marketCommand } from "../../src/core/net/contract/market";
import type { Database } from "../database/openDatabase";
import type { Api } from "../frame/Api";
import { shownFileHeaders } from "./shownFileHeaders";
import type { MarketTables } from "./tables";

type NewCreator = Omit<Extract<v.InferOutput<typeof marketCommand.request>, { do: "creator" }>, "do">;

const folder = "/uploads/creators/";

/** Makes a creator, or changes what is said of one. True for a new one. */
export async function saveCreator(
  database: Database<MarketTables>,
  { name, picture: file, about }: NewCreator,
): Promise<boolean> {
  const picture = file ? await readFile(file) : undefined;
  // Another picture has another address: phones keep the one before.
  const digest = picture && createHash("sha256").update(picture).digest("hex").slice(0, 16);
  const values = {
    ...about,
    // Without English words, everybody reads the others.
    ...Object.fromEntries(
      (["name_en", "title_en", "bio_en", "badge_en"] as const).flatMap((key) =>
        about[key] === "" ? [[key, null]] : [],
      ),
    ),
    ...(picture && { picture, avatar_url: `${folder}${digest}${extname(file!).toLowerCase()}` }),
  };
  return database.transaction().execute(async (changing) => {
    const made = await changing
      .insertInto("market_publishers")
      .values({ name, title: "", bio: "", avatar_url: "", is_verified: false })
      .onConflict((conflict) => conflict.column("name").doNothing())
      .returning("id")
      .executeTakeFirst();
    if (Object.keys(values).length > 0)
      await changing.updateTable("market_publishers").set(values).where("name", "=", name).execute();
    return made !== undefined;
  });
}

/** Their pictures. */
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
