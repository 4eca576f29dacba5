import { sql } from "kysely";
import * as contract from "../../src/core/net/contract/market";
import type { AccountTables } from "../account/tables";
import type { Api } from "../core/Api";
import { tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import type { Database } from "../database/openDatabase";
import { readPage } from "../database/readPage";
import { noDeck } from "./noDeck";
import type { MarketTables } from "./tables";

const tooManyReviews = {
  zh: "评价过于频繁，请稍后再试",
  en: "Too many reviews at once. Please try again later.",
};

/** Rate limit for a network, such as a school's. Replaced reviews use disk space until the next `VACUUM`. */
const reviewsAnHour = { network: 5000 };

export function serveReviews(
  api: Api,
  {
    database,
    now,
  }: {
    database: Database<MarketTables & AttemptTables & Pick<AccountTables, "accounts">>;
    now: () => number;
  },
) {
  api.handle(contract.deckReviews, async ({ deck_id, page, size }) => {
    const newest = database
      .selectFrom("market_reviews as review")
      .where("review.deck_id", "=", deck_id)
      .innerJoin("accounts", "accounts.id", "review.account_id")
      .select([
        "review.id",
        "review.rating",
        "review.content",
        "review.created_at",
        sql<string>`coalesce(accounts.nickname, accounts.username)`.as("user_name"),
      ])
      .orderBy("review.id", "desc");
    const { rows, total } = await readPage(database, { page, size }, newest);
    return {
      list: rows.map((row) => ({ ...row, created_at: new Date(row.created_at).toISOString() })),
      total,
    };
  });

  // A learner's new review of a deck replaces the old one.
  api.handle(contract.reviewDeck, async ({ deck_id, rating, content }, { accountId }) => {
    if (await exceedsRateLimit("reviews", { database, now: now(), limit: reviewsAnHour }))
      throw tooManyRequests(tooManyReviews);
    await database.transaction().execute(async (transaction) => {
      // Locks the deck. Otherwise, each of two parallel reviews would miss the other one in the sum.
      const deck = await transaction
        .selectFrom("market_decks")
        .select("id")
        .where("id", "=", deck_id)
        .forUpdate()
        .executeTakeFirst();
      if (!deck) throw noDeck();
      const stars = Math.round(rating);
      await transaction
        .insertInto("market_reviews")
        .values({ account_id: accountId, deck_id, rating: stars, content, created_at: new Date(now()) })
        .onConflict((conflict) =>
          conflict
            .columns(["deck_id", "account_id"])
            .doUpdateSet({ rating: stars, content, created_at: new Date(now()) }),
        )
        .execute();
      await sql`UPDATE market_decks SET (rating_sum, rating_count) =
        (SELECT sum(rating), count(*) FROM market_reviews WHERE deck_id = ${deck_id}) WHERE id = ${deck_id}`.execute(
        transaction,
      );
    });
  });
}
