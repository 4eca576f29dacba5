import { sql } from "kysely";
import type { Database } from "../database/openDatabase";
import type { Api } from "../frame/Api";
import { Refusal } from "../frame/Refusal";
import { type MarketTables, packageName } from "./tables";

/** What may be shown. Anything else is a file to keep, whatever it calls itself. */
const types: Readonly<Record<string, string>> = {
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  webp: "image/webp",
  svg: "image/svg+xml",
  mp3: "audio/mpeg",
  ogg: "audio/ogg",
  wav: "audio/wav",
  m4a: "audio/mp4",
};

/** Packages, covers and what the cards of previews show and play. Whoever fetches a package has the deck from then on. */
export function serveFiles(
  api: Api,
  { database, now }: { database: Database<MarketTables>; now: () => number },
) {
  api.http.get("/uploads/market/:deck/:name", async (context) => {
    const deckId = Number.parseInt(context.req.param("deck"), 10) || 0;
    const name = context.req.param("name");
    const part = (number: number) =>
      database
        .selectFrom("market_files")
        .select("content")
        .where("deck_id", "=", deckId)
        .where("name", "=", name)
        .where("part", "=", number)
        .executeTakeFirst();
    const { size } = await database
      .selectFrom("market_files")
      .select(sql<number>`coalesce(sum(length(content)), 0)::int`.as("size"))
      .where("deck_id", "=", deckId)
      .where("name", "=", name)
      .executeTakeFirstOrThrow();
    const first = await part(0);
    if (!first) return context.notFound();

    if (name === packageName) {
      const caller = await api.callerOf(context, { path: "/uploads/market" }).catch((error) => {
        // A login that has run out is no reason to keep a free deck from somebody.
        if (error instanceof Refusal) return undefined;
        throw error;
      });
      if (caller?.accountId) await noteInstall(database, { accountId: caller.accountId, deckId, now: now() });
    }

    let next = 1;
    const body = new ReadableStream<Uint8Array>({
      start: (controller) => controller.enqueue(new Uint8Array(first.content)),
      async pull(controller) {
        const found = await part(next);
        next += 1;
        if (found) controller.enqueue(new Uint8Array(found.content));
        else controller.close();
      },
    });
    const extension = name.slice(name.lastIndexOf(".") + 1).toLowerCase();
    return context.body(body, 200, {
      "Content-Type": types[extension] ?? "application/octet-stream",
      "Content-Length": String(size),
      "X-Content-Type-Options": "nosniff",
      // An SVG that somebody opens by itself runs nothing.
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'; sandbox",
      "Cache-Control": name === packageName ? "no-cache" : "public, max-age=86400",
    });
  });
}

async function noteInstall(
  database: Database<MarketTables>,
  { accountId, deckId, now }: { accountId: number; deckId: number; now: number },
) {
  await database.transaction().execute(async (changing) => {
    const isNew = await changing
      .insertInto("market_installs")
      .values({ account_id: accountId, deck_id: deckId, installed_at: new Date(now) })
      .onConflict((conflict) => conflict.doNothing())
      .returning("deck_id")
      .executeTakeFirst();
    if (!isNew) return;
    await changing
      .updateTable("market_decks")
      .set((by) => ({ learners: by("learners", "+", 1) }))
      .where("id", "=", deckId)
      .execute();
  });
}
