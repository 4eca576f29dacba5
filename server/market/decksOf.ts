import { sql } from "kysely";
import type * as v from "valibot";
import type * as contract from "../../src/core/net/contract/market";
import type { Language } from "../../src/core/text/Text";
import type { Database } from "../database/openDatabase";
import type { MarketTables } from "./tables";

/** A column of the creator in the learner's language, or the general one if there is no English text. */
export const localizedColumn = (column: "name" | "title" | "bio" | "badge", language: Language) =>
  sql<string>`${language === "en" ? sql`coalesce(publisher.${sql.ref(`${column}_en`)}, publisher.${sql.ref(column)})` : sql`publisher.${sql.ref(column)}`}`;

/** The deck's badge, in English if it has an English one. */
const badgeIn = (language: Language) =>
  sql<string>`${language === "en" ? sql`coalesce(deck.badge_en, deck.badge)` : sql`deck.badge`}`;

/** Whether a deck is in the learner's language, or for all languages. */
export const isReadable = (language: Language) =>
  sql<boolean>`coalesce(deck.language, ${language}) = ${language}`;

/** Selects what a list shows of a deck. */
export const decksOf = (database: Database<MarketTables>, language: Language) =>
  database
    .selectFrom("market_decks as deck")
    .leftJoin("market_publishers as publisher", "publisher.id", "deck.publisher_id")
    .select([
      "deck.id",
      "deck.name",
      "deck.description",
      "deck.category_id",
      "deck.card_count",
      "deck.question_count",
      "deck.image_url",
      badgeIn(language).as("badge"),
      "deck.is_recommended",
      "deck.tags",
      "deck.learners",
      "deck.rating_sum",
      "deck.rating_count",
      "deck.publisher_id",
      localizedColumn("name", language).as("publisher_name"),
      localizedColumn("title", language).as("publisher_title"),
      localizedColumn("bio", language).as("publisher_bio"),
      "publisher.avatar_url as publisher_avatar",
      "publisher.is_verified as publisher_verified",
    ]);

type DeckRow = Awaited<ReturnType<ReturnType<typeof decksOf>["execute"]>>[number];

export const scoreOf = ({ rating_sum, rating_count }: Pick<DeckRow, "rating_sum" | "rating_count">) =>
  rating_count > 0 ? Math.round((rating_sum / rating_count) * 10) / 10 : 0;

export function marketDeck(row: DeckRow): v.InferInput<typeof contract.marketDeck> {
  const { learners, rating_sum, rating_count, is_recommended, publisher_verified, ...deck } = row;
  return {
    ...deck,
    study_count: learners,
    score: scoreOf(row),
    is_recommended: Number(is_recommended),
    publisher_verified: Number(publisher_verified ?? false),
  };
}
