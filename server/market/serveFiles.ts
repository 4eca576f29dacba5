import type { Api } from "../core/Api";
import { Refusal } from "../core/Refusal";
import { streamPieces } from "../core/streamPieces";
import type { Database } from "../database/openDatabase";
import { findOfferedFile } from "./findOfferedFile";
import { shownFileHeaders } from "./shownFileHeaders";
import { type MarketTables, packageName } from "./tables";

/** Serves packages, covers and the media of previews. Records who has downloaded a package. */
export function serveFiles(
  api: Api,
  { database, now }: { database: Database<MarketTables>; now: () => number },
) {
  api.http.get("/uploads/market/:deck/:name", async (context) => {
    const deckId = Number.parseInt(context.req.param("deck"), 10) || 0;
    const name = context.req.param("name");
    // All parts come from this release, even if the deck is replaced during the download.
    const found = await findOfferedFile(database, { deckId, name });
    if (!found) return context.notFound();

    if (name === packageName) {
      const caller = await api.callerOf(context, { path: "/uploads/market" }).catch((error) => {
        // Decks are free, so an expired login must not prevent the download.
        if (error instanceof Refusal) return undefined;
        throw error;
      });
      if (caller?.accountId)
        await recordInstall(database, { accountId: caller.accountId, deckId, now: now() });
    }

    const body = streamPieces(found.size, async ({ number }) => {
      const part = await database
        .selectFrom("market_files")
        .select("content")
        .where("release_id", "=", found.id)
        .where("name", "=", name)
        .where("part", "=", number)
        .executeTakeFirst();
      return part && new Uint8Array(part.content);
    });
    return context.body(body, 200, {
      ...shownFileHeaders(name),
      "Content-Length": String(found.size),
      "Cache-Control": name === packageName ? "no-cache" : "public, max-age=86400",
    });
  });
}

async function recordInstall(
  database: Database<MarketTables>,
  { accountId, deckId, now }: { accountId: number; deckId: number; now: number },
) {
  await database.transaction().execute(async (transaction) => {
    const isNew = await transaction
      .insertInto("market_installs")
      .values({ account_id: accountId, deck_id: deckId, installed_at: new Date(now) })
      .onConflict((conflict) => conflict.doNothing())
      .returning("deck_id")
      .executeTakeFirst();
    if (!isNew) return;
    await transaction
      .updateTable("market_decks")
      .set((by) => ({ learners: by("learners", "+", 1) }))
      .where("id", "=", deckId)
      .execute();
  });
}
