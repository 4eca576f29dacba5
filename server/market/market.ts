import { type ExpressionBuilder, sql } from "kysely";
import type * as v from "valibot";
import * as contract from "../../src/core/net/contract/market";
import type { Language } from "../../src/core/text/Text";
import type { Database } from "../database/openDatabase";
import { readPage } from "../database/readPage";
import { checkOperator, linesToPrint } from "../frame/operator";
import { notFound } from "../frame/Refusal";
import { subject } from "../frame/Subject";
import type { SupportTables } from "../support/tables";
import { deleteOldReleases, filesOf } from "./addDeck";
import { servePictures } from "./creators";
import { findOfferedFile } from "./findOfferedFile";
import { noDeck } from "./noDeck";
import { countAllQuestions } from "./questions";
import { runMarketCommand } from "./runMarketCommand";
import { serveFiles } from "./serveFiles";
import { serveReports } from "./serveReports";
import { serveReviews } from "./serveReviews";
import { type MarketTables, marketMigrations, packageName } from "./tables";

type Tables = MarketTables & SupportTables;

const noPublisher = () => notFound({ zh: "没有找到这位创作者", en: "This creator was not found" });

/** A creator's words in the learner's language, where there are some. */
const said = (column: "name" | "title" | "bio" | "badge", language: Language) =>
  sql<string>`${language === "en" ? sql`coalesce(publisher.${sql.ref(`${column}_en`)}, publisher.${sql.ref(column)})` : sql`publisher.${sql.ref(column)}`}`;

/** Without English words, everybody reads the others. */
const badgeIn = (language: Language) =>
  sql<string>`${language === "en" ? sql`coalesce(deck.badge_en, deck.badge)` : sql`deck.badge`}`;

/** A deck in one language is offered to those who read it. */
const isReadable = (language: Language) => sql<boolean>`coalesce(deck.language, ${language}) = ${language}`;

/** Everything that a list shows of a deck. */
const decksOf = (database: Database<Tables>, language: Language) =>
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
      said("name", language).as("publisher_name"),
      said("title", language).as("publisher_title"),
      said("bio", language).as("publisher_bio"),
      "publisher.avatar_url as publisher_avatar",
      "publisher.is_verified as publisher_verified",
    ]);

type DeckRow = Awaited<ReturnType<ReturnType<typeof decksOf>["execute"]>>[number];

const scoreOf = ({ rating_sum, rating_count }: Pick<DeckRow, "rating_sum" | "rating_count">) =>
  rating_count > 0 ? Math.round((rating_sum / rating_count) * 10) / 10 : 0;

function marketDeck(row: DeckRow): v.InferInput<typeof contract.marketDeck> {
  const { learners, rating_sum, rating_count, is_recommended, publisher_verified, ...deck } = row;
  return {
    ...deck,
    study_count: learners,
    score: scoreOf(row),
    is_recommended: Number(is_recommended),
    publisher_verified: Number(publisher_verified ?? false),
  };
}

/** Creators with what their decks add up to. */
const publishersOf = (database: Database<Tables>, language: Language) =>
  database
    .selectFrom("market_publishers as publisher")
    .leftJoin("market_decks as deck", (join) =>
      join.onRef("deck.publisher_id", "=", "publisher.id").on(isReadable(language)),
    )
    .groupBy("publisher.id")
    .select([
      "publisher.id",
      said("name", language).as("name"),
      said("title", language).as("title"),
      said("bio", language).as("bio"),
      said("badge", language).as("badge_tag"),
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

const orders: Record<contract.MarketSort, readonly string[]> = {
  hot: ["deck.learners desc"],
  latest: ["deck.created_at desc"],
  composite: ["deck.is_recommended desc", "deck.learners desc"],
  rating: ["deck.rating_sum::float / greatest(deck.rating_count, 1) desc"],
};

/** Each looks through all decks. */
const mostWords = 10;

/** Decks whose words, or their creator's name in either language, hold what was typed, all of it, in any order. */
const holds =
  (keyword: string | undefined) => (by: ExpressionBuilder<{ deck: MarketTables["market_decks"] }, "deck">) =>
    by.and(
      (keyword ?? "")
        .toLowerCase()
        .split(/\s+/)
        .filter(Boolean)
        .slice(0, mostWords)
        .map(
          (word) =>
            sql<boolean>`position(${word} in concat_ws(' ', deck.search, lower(publisher.name), lower(publisher.name_en))) > 0`,
        ),
    );

/** Whoever types a deck's name wants that one. */
const isNamed = (keyword: string) =>
  sql<boolean>`position(${keyword.trim().toLowerCase()} in lower(deck.name)) > 0`;

/** A category stands for those below it, too. */
const isIn = (category: string | undefined) => {
  const id = category && category !== "all" ? Number.parseInt(category, 10) || 0 : undefined;
  return id === undefined
    ? sql<boolean>`true`
    : sql<boolean>`deck.category_id IN (SELECT id FROM market_categories WHERE id = ${id} OR parent_id = ${id})`;
};

/** Decks that learners find, try, install, rate and report. */
export const market = subject<Tables>({
  name: "market",
  migrations: marketMigrations,
  async tidy(ground) {
    await deleteOldReleases(ground);
    await countAllQuestions(ground);
  },
  serve(api, { database, settings, now }) {
    api.answer(
      contract.publicDecks,
      async ({ page, size, category_id, keyword, is_recommended, publisher_id, sort }, { language }) => {
        const rows = await decksOf(database, language)
          .where(isReadable(language))
          .where(holds(keyword))
          .where(isIn(category_id))
          .$if(is_recommended === 1, (query) => query.where("deck.is_recommended", "=", true))
          .$if(!!publisher_id, (query) =>
            query.where("deck.publisher_id", "=", Number.parseInt(publisher_id!, 10) || 0),
          )
          .$if(!!keyword, (query) => query.orderBy(isNamed(keyword!), "desc"))
          .orderBy(sql.raw(orders[sort].join(", ")))
          .orderBy("deck.id", "desc")
          .limit(size)
          .offset((page - 1) * size)
          .execute();
        return { list: rows.map(marketDeck) };
      },
    );

    api.answer(contract.marketCategories, async (_request, { language }) => {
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

    api.answer(contract.rankedDecks, async ({ page, size, type, category_id }, { language }) => {
      const ranked = decksOf(database, language)
        .where(isReadable(language))
        .where(isIn(category_id))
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

    api.answer(contract.rankedPublishers, async ({ page, size, keyword }, { language }) => {
      const word = (keyword ?? "").trim().toLowerCase();
      const isFound = sql<boolean>`position(${word} in lower(concat_ws(' ', publisher.name, publisher.name_en))) > 0`;
      const ranked = publishersOf(database, language)
        .where(isFound)
        .orderBy("student_count", "desc")
        .orderBy("publisher.id");
      const { rows, total } = await readPage(database, { page, size }, ranked);
      return { list: rows.map(marketPublisher), total };
    });

    api.answer(contract.publisherDetail, async ({ id, publisher_id }, { language }) => {
      const found = await publishersOf(database, language)
        .where("publisher.id", "=", id ?? (Number.parseInt(publisher_id ?? "", 10) || 0))
        .executeTakeFirst();
      if (!found) throw noPublisher();
      return marketPublisher(found);
    });

    api.answer(contract.myMarketDecks, async ({ keyword }, { accountId, language }) => {
      const rows = await decksOf(database, language)
        .innerJoin("market_installs as install", "install.deck_id", "deck.id")
        .where("install.account_id", "=", accountId)
        .where(holds(keyword))
        .orderBy("install.installed_at", "desc")
        .execute();
      return {
        list: rows.map((row) => ({ ...marketDeck(row), market_deck_id: row.id, summary: row.description })),
      };
    });

    api.answer(contract.marketCommand, async (command, caller) => {
      checkOperator(settings, caller);
      return { lines: linesToPrint(await runMarketCommand({ database, settings, now }, command)) };
    });

    // Fixed paths come before those with a number in the same place.
    serveReports(api, { database, now });

    api.answer(contract.marketDeckDetail, async ({ deck_id }, { language }) => {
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

    api.answer(contract.marketDeckCards, async ({ deck_id, page, size }) => {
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
    serveFiles(api, { database, now });
    servePictures(api, database);
  },
});
