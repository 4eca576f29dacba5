import { type ExpressionBuilder, sql } from "kysely";
import * as contract from "../../src/core/net/contract/market";
import type { Language } from "../../src/core/text/Text";
import { checkOperator, sanitizeLines } from "../core/operator";
import { defineFeature } from "../core/ServerFeature";
import { readPage } from "../database/readPage";
import type { SupportTables } from "../support/tables";
import { deleteOldReleases, filesOf } from "./addDeck";
import { servePictures } from "./creators";
import { decksOf, isReadable, marketDeck } from "./decksOf";
import { findOfferedFile } from "./findOfferedFile";
import { noDeck } from "./noDeck";
import { countAllQuestions } from "./questions";
import { runMarketCommand } from "./runMarketCommand";
import { serveFiles } from "./serveFiles";
import { servePublishers } from "./servePublishers";
import { serveReports } from "./serveReports";
import { serveReviews } from "./serveReviews";
import { type MarketTables, marketMigrations, packageName } from "./tables";

type Tables = MarketTables & SupportTables;

const orders: Record<contract.MarketSort, readonly string[]> = {
  hot: ["deck.learners desc"],
  latest: ["deck.created_at desc"],
  composite: ["deck.is_recommended desc", "deck.learners desc"],
  rating: ["deck.rating_sum::float / greatest(deck.rating_count, 1) desc"],
};

/** The database reads all decks for each word of a search. */
const maxWords = 10;

/** Whether the deck or its creator's name contains all words of the search, in any order. */
const matchesKeyword =
  (keyword: string | undefined) => (by: ExpressionBuilder<{ deck: MarketTables["market_decks"] }, "deck">) =>
    by.and(
      (keyword ?? "")
        .toLowerCase()
        .split(/\s+/)
        .filter(Boolean)
        .slice(0, maxWords)
        .map(
          (word) =>
            sql<boolean>`position(${word} in concat_ws(' ', deck.search, lower(publisher.name), lower(publisher.name_en))) > 0`,
        ),
    );

/** Sorts decks first whose name contains the whole search. */
const isInName = (keyword: string) =>
  sql<boolean>`position(${keyword.trim().toLowerCase()} in lower(deck.name)) > 0`;

/** Whether the deck is in this category or one of its subcategories. */
const isInCategory = (category: string | undefined) => {
  const id = category && category !== "all" ? Number.parseInt(category, 10) || 0 : undefined;
  return id === undefined
    ? sql<boolean>`true`
    : sql<boolean>`deck.category_id IN (SELECT id FROM market_categories WHERE id = ${id} OR parent_id = ${id})`;
};

/** The market, where learners find, try, install, rate and report decks. */
export const market = defineFeature<Tables>({
  name: "market",
  migrations: marketMigrations,
  async tidy(context) {
    await deleteOldReleases(context);
    await countAllQuestions(context);
  },
  serve(api, { database, settings, now }) {
    api.handle(
      contract.publicDecks,
      async (
        { page, size, category_id, keyword, is_recommended, publisher_id, any_language, sort },
        { language },
      ) => {
        const rows = await decksOf(database, language)
          .$if(any_language !== 1, (query) => query.where(isReadable(language)))
          .where(matchesKeyword(keyword))
          .where(isInCategory(category_id))
          .$if(is_recommended === 1, (query) => query.where("deck.is_recommended", "=", true))
          .$if(!!publisher_id, (query) =>
            query.where("deck.publisher_id", "=", Number.parseInt(publisher_id!, 10) || 0),
          )
          .$if(!!keyword, (query) => query.orderBy(isInName(keyword!), "desc"))
          .$if(any_language === 1, (query) => query.orderBy(isReadable(language), "desc"))
          .orderBy(sql.raw(orders[sort].join(", ")))
          .orderBy("deck.id", "desc")
          .limit(size)
          .offset((page - 1) * size)
          .execute();
        return { list: rows.map(marketDeck) };
      },
    );

    api.handle(contract.marketCategories, async (_request, { language }) => {
      const rows = await database
        .selectFrom("market_categories")
        .selectAll()
        .orderBy("position")
        .orderBy("id")
        .execute();
      const nameIn: Record<Language, "name_zh" | "name_en"> = { zh: "name_zh", en: "name_en" };
      return {
        list: rows.map((row) => ({
          id: row.id,
          parent_id: row.parent_id,
          emoji: row.emoji,
          name: row[nameIn[language]],
        })),
      };
    });

    api.handle(contract.rankedDecks, async ({ page, size, type, category_id }, { language }) => {
      const ranked = decksOf(database, language)
        .where(isReadable(language))
        .where(isInCategory(category_id))
        .$if(type === "exam", (query) =>
          query.where(
            sql<boolean>`deck.category_id IN (
              SELECT category.id FROM market_categories AS category
              LEFT JOIN market_categories AS parent ON parent.id = category.parent_id
              WHERE category.is_for_exams OR parent.is_for_exams
            )`,
          ),
        )
        .orderBy("deck.learners", "desc")
        .orderBy("deck.id", "desc");
      const { rows, total } = await readPage(database, { page, size }, ranked);
      return { list: rows.map(marketDeck), total };
    });

    servePublishers(api, database);

    api.handle(contract.myMarketDecks, async ({ keyword }, { accountId, language }) => {
      const rows = await decksOf(database, language)
        .innerJoin("market_installs as install", "install.deck_id", "deck.id")
        .where("install.account_id", "=", accountId)
        .where(matchesKeyword(keyword))
        .orderBy("install.installed_at", "desc")
        .execute();
      return {
        list: rows.map((row) => ({ ...marketDeck(row), market_deck_id: row.id, summary: row.description })),
      };
    });

    api.handle(contract.marketCommand, async (command, caller) => {
      checkOperator(settings, caller);
      return { lines: sanitizeLines(await runMarketCommand({ database, settings, now }, command)) };
    });

    api.handle(contract.marketDeckDetail, async ({ deck_id }, { language }) => {
      const found = await decksOf(database, language).where("deck.id", "=", deck_id).executeTakeFirst();
      if (!found) throw noDeck();
      const file = await findOfferedFile(database, { deckId: deck_id, name: packageName });
      return {
        deck: {
          ...marketDeck(found),
          vpack_url: filesOf(deck_id) + packageName,
          package_size: file?.size,
          package_id: `${deck_id}`,
        },
      };
    });

    api.handle(contract.marketDeckCards, async ({ deck_id, page, size }) => {
      const found = await database
        .selectFrom("market_decks")
        .select("preview")
        .where("id", "=", deck_id)
        .executeTakeFirst();
      if (!found) throw noDeck();
      const content = JSON.parse(found.preview) as contract.DeckContent;
      return { ...content, items: content.items?.slice((page - 1) * size, page * size) };
    });

    serveReviews(api, { database, now });
    serveReports(api, { database, now });
    serveFiles(api, { database, now });
    servePictures(api, database);
  },
});
