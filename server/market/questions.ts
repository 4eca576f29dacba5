import { sql, type Transaction } from "kysely";
import type { ServerContext } from "../core/ServerFeature";
import { serverLog } from "../core/serverLog";
import type { Database } from "../database/openDatabase";
import type { DeckQuestion } from "./makeQuestions";
import { openStoredPackage } from "./openStoredPackage";
import { readPackage } from "./readPackage";
import type { MarketTables } from "./tables";

/** A question with its id in the database, which is unique across decks. */
interface StoredQuestion extends DeckQuestion {
  readonly id: number;
}

/** PostgreSQL limits the parameters of a statement. */
const rowsPerInsert = 1000;

/** Replaces the questions of a deck. */
export async function storeQuestions(
  transaction: Transaction<MarketTables>,
  deckId: number,
  questions: readonly DeckQuestion[],
) {
  await transaction.deleteFrom("market_questions").where("deck_id", "=", deckId).execute();
  for (let start = 0; start < questions.length; start += rowsPerInsert) {
    const rows = questions.slice(start, start + rowsPerInsert).map(({ options, correct, ...question }) => ({
      ...question,
      deck_id: deckId,
      options: JSON.stringify(options),
      correct: JSON.stringify(correct),
    }));
    await transaction.insertInto("market_questions").values(rows).execute();
  }
  await transaction
    .updateTable("market_decks")
    .set({ question_count: questions.length })
    .where("id", "=", deckId)
    .execute();
}

/**
 * Returns how many questions a deck has, or `undefined` if there is no such deck. If they are missing,
 * generates them from the stored package.
 */
export async function countQuestions(
  database: Database<MarketTables>,
  deckId: number,
): Promise<number | undefined> {
  const deck = await database
    .selectFrom("market_decks")
    .select("question_count")
    .where("id", "=", deckId)
    .executeTakeFirst();
  if (!deck || deck.question_count !== null) return deck?.question_count ?? undefined;
  const { questions } = await openStoredPackage(database, deckId, readPackage);
  return database.transaction().execute(async (transaction) => {
    const lockedDeck = await transaction
      .selectFrom("market_decks")
      .select("question_count")
      .where("id", "=", deckId)
      .forUpdate()
      .executeTakeFirst();
    // Another request has generated them in the meantime, or the deck was removed.
    if (!lockedDeck || lockedDeck.question_count !== null) return lockedDeck?.question_count ?? undefined;
    await storeQuestions(transaction, deckId, questions);
    return questions.length;
  });
}

/** Generates missing questions in advance, because lists show which decks can be played. */
export async function countAllQuestions({ database }: ServerContext<MarketTables>): Promise<void> {
  const decks = await database
    .selectFrom("market_decks")
    .select("id")
    .where("question_count", "is", null)
    .execute();
  for (const { id } of decks)
    await countQuestions(database, id).catch((error) =>
      serverLog.error(`The questions of deck ${id} could not be generated`, error),
    );
}

/** Picks random questions of a deck. */
export async function drawQuestions(
  database: Database<MarketTables>,
  { deckId, count }: { deckId: number; count: number },
): Promise<StoredQuestion[]> {
  const rows = await database
    .selectFrom("market_questions")
    .select(["id", "guid", "ord", "stem", "options", "correct", "explanation"])
    .where("deck_id", "=", deckId)
    .orderBy(sql`random()`)
    .limit(count)
    .execute();
  return rows.map((row) => ({ ...row, options: JSON.parse(row.options), correct: JSON.parse(row.correct) }));
}
