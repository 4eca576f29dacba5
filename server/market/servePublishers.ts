import { sql } from "kysely";
import { publisherDetail, rankedPublishers } from "../../src/core/net/contract/market";
import type { Language } from "../../src/core/text/Text";
import type { Api } from "../core/Api";
import { notFound } from "../core/Refusal";
import type { Database } from "../database/openDatabase";
import { readPage } from "../database/readPage";
import { isReadable, localizedColumn, scoreOf } from "./decksOf";
import type { MarketTables } from "./tables";

const noPublisher = () => notFound({ zh: "没有找到这位创作者", en: "This creator was not found" });

/** Selects creators with the totals of their decks. */
const publishersOf = (database: Database<MarketTables>, language: Language) =>
  database
    .selectFrom("market_publishers as publisher")
    .leftJoin("market_decks as deck", (join) =>
      join.onRef("deck.publisher_id", "=", "publisher.id").on(isReadable(language)),
    )
    .groupBy("publisher.id")
    .select([
      "publisher.id",
      localizedColumn("name", language).as("name"),
      localizedColumn("title", language).as("title"),
      localizedColumn("bio", language).as("bio"),
      localizedColumn("badge", language).as("badge_tag"),
      "publisher.avatar_url",
      "publisher.is_verified",
      "publisher.contact_email",
      "publisher.website",
      sql<number>`count(deck.id)::int`.as("deck_count"),
      sql<number>`coalesce(sum(deck.learners), 0)::int`.as("student_count"),
      sql<number>`coalesce(sum(deck.rating_sum), 0)::int`.as("rating_sum"),
      sql<number>`coalesce(sum(deck.rating_count), 0)::int`.as("rating_count"),
      sql<string | null>`(array_agg(deck.name ORDER BY deck.learners DESC, deck.id))[1]`.as("featured_deck"),
    ]);

const marketPublisher = ({
  is_verified,
  rating_sum,
  rating_count,
  ...publisher
}: Awaited<ReturnType<ReturnType<typeof publishersOf>["execute"]>>[number]) => ({
  ...publisher,
  publisher_id: String(publisher.id),
  is_verified: Number(is_verified),
  rating: scoreOf({ rating_sum, rating_count }),
});

export function servePublishers(api: Api, database: Database<MarketTables>) {
  api.handle(rankedPublishers, async ({ page, size, keyword }, { language }) => {
    const word = (keyword ?? "").trim().toLowerCase();
    const isFound = sql<boolean>`position(${word} in lower(concat_ws(' ', publisher.name, publisher.name_en))) > 0`;
    const ranked = publishersOf(database, language)
      .where(isFound)
      .orderBy("student_count", "desc")
      .orderBy("publisher.id");
    const { rows, total } = await readPage(database, { page, size }, ranked);
    return { list: rows.map(marketPublisher), total };
  });

  api.handle(publisherDetail, async ({ id, publisher_id }, { language }) => {
    const found = await publishersOf(database, language)
      .where("publisher.id", "=", id ?? (Number.parseInt(publisher_id ?? "", 10) || 0))
      .executeTakeFirst();
    if (!found) throw noPublisher();
    return marketPublisher(found);
  });
}
