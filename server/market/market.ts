import { type ExpressionBuilder, sql } from "kysely";
import type * as v from "valibot";
import * as contract from "../../src/core/net/contract/market";
import type { Language, Text } from "../../src/core/text/Text";
import type { Database } from "../database/openDatabase";
import { readPage } from "../database/readPage";
import { countThisHour } from "../frame/attempts";
import { checkOperator, linesToPrint } from "../frame/operator";
import { notFound, tooMany } from "../frame/Refusal";
import { subject } from "../frame/Subject";
import type { SupportTables } from "../support/tables";
import { deleteOldReleases, filesOf } from "./addDeck";
import { servePictures } from "./creators";
import { countAllQuestions } from "./questions";
import { runMarketCommand } from "./runMarketCommand";
import { serveFiles } from "./serveFiles";
import { type MarketTables, marketMigrations, packageName } from "./tables";

type Tables = MarketTables & SupportTables;

const texts = {
  noDeck: { zh: "该卡包已下架", en: "This deck is no longer available" },
  noPublisher: { zh: "没有找到这位创作者", en: "This creator was not found" },
  tooMany: { zh: "提交过于频繁，请稍后再试", en: "Too many reports at once. Please try again later." },
  noReport: { zh: "没有找到这条举报", en: "This report was not found" },
} satisfies Record<string, Text>;

/** More would only hide those of others. */
const reportsAnHour = 20;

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
    async function findDeck(id: number, language: Language): Promise<DeckRow> {
      const found = await decksOf(database, language).where("deck.id", "=", id).executeTakeFirst();
      if (!found) throw notFound(texts.noDeck);
      return found;
    }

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

    /** Creators with what their decks add up to. */
    const publishers = (language: Language) =>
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
          sql<string | null>`(array_agg(deck.name ORDER BY deck.learners DESC, deck.id))[1]`.as(
            "featured_deck",
          ),
        ]);
    const publisherOf = ({
      is_verified,
      rating_sum,
      rating_count,
      ...publisher
    }: Awaited<ReturnType<ReturnType<typeof publishers>["execute"]>>[number]) => ({
      ...publisher,
      publisher_id: String(publisher.id),
      is_verified: Number(is_verified),
      rating: scoreOf({ rating_sum, rating_count }),
    });

    api.answer(contract.rankedPublishers, async ({ page, size, keyword }, { language }) => {
      const word = (keyword ?? "").trim().toLowerCase();
      const isFound = sql<boolean>`position(${word} in lower(concat_ws(' ', publisher.name, publisher.name_en))) > 0`;
      const ranked = publishers(language)
        .where(isFound)
        .orderBy("student_count", "desc")
        .orderBy("publisher.id");
      const { rows, total } = await readPage(database, { page, size }, ranked);
      return { list: rows.map(publisherOf), total };
    });

    api.answer(contract.publisherDetail, async ({ id, publisher_id }, { language }) => {
      const found = await publishers(language)
        .where("publisher.id", "=", id ?? (Number.parseInt(publisher_id ?? "", 10) || 0))
        .executeTakeFirst();
      if (!found) throw notFound(texts.noPublisher);
      return publisherOf(found);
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
    api.answer(
      contract.reportDeck,
      async ({ deck_id, reason_type, description }, { accountId, language }) => {
        const { name } = await findDeck(deck_id, language);
        const count = await countThisHour({ database, now: now(), subject: `reports by ${accountId}` });
        if (count > reportsAnHour) throw tooMany(texts.tooMany);
        await database
          .insertInto("market_reports")
          .values({
            account_id: accountId,
            deck_id,
            deck_name: name,
            reason_type,
            description,
            language,
            handled_at: null,
            created_at: new Date(now()),
          })
          .execute();
      },
    );

    const reportsBy = (accountId: number) =>
      database
        .selectFrom("market_reports")
        .where("account_id", "=", accountId)
        .select([
          "id",
          "deck_id",
          "deck_name",
          "reason_type",
          "description",
          "status",
          "handle_note",
          "handled_at",
          "created_at",
        ]);
    const reportOf = (row: Awaited<ReturnType<ReturnType<typeof reportsBy>["execute"]>>[number]) => ({
      ...row,
      handled_at: row.handled_at ? new Date(row.handled_at).toISOString() : "",
      created_at: new Date(row.created_at).toISOString(),
    });

    api.answer(contract.deckReportDetail, async ({ report_id }, { accountId }) => {
      const found = await reportsBy(accountId).where("id", "=", report_id).executeTakeFirst();
      if (!found) throw notFound(texts.noReport);
      return reportOf(found);
    });

    api.answer(contract.myDeckReports, async ({ page, size }, { accountId }) => {
      const newest = reportsBy(accountId).orderBy("id", "desc");
      const { rows, total } = await readPage(database, { page, size }, newest);
      return { list: rows.map(reportOf), total };
    });

    api.answer(contract.marketDeckDetail, async ({ deck_id }, { language }) => ({
      deck: {
        ...marketDeck(await findDeck(deck_id, language)),
        vpack_url: filesOf(deck_id) + packageName,
        package_id: `${deck_id}`,
      },
    }));

    api.answer(contract.marketDeckCards, async ({ deck_id, page, size }) => {
      const found = await database
        .selectFrom("market_decks")
        .select("preview")
        .where("id", "=", deck_id)
        .executeTakeFirst();
      if (!found) throw notFound(texts.noDeck);
      const content = JSON.parse(found.preview) as contract.DeckContent;
      return { ...content, items: content.items?.slice((page - 1) * size, page * size) };
    });

    api.answer(contract.deckReviews, async ({ deck_id, page, size }) => {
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

    // One for each learner and deck: a second one takes the place of the first.
    api.answer(contract.reviewDeck, async ({ deck_id, rating, content }, { accountId }) => {
      await database.transaction().execute(async (changing) => {
        // Whoever rates at the same time waits, or neither sum would hold both.
        const deck = await changing
          .selectFrom("market_decks")
          .select("id")
          .where("id", "=", deck_id)
          .forUpdate()
          .executeTakeFirst();
        if (!deck) throw notFound(texts.noDeck);
        const stars = Math.round(rating);
        await changing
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
          changing,
        );
      });
    });

    serveFiles(api, { database, now });
    servePictures(api, database);
  },
});
