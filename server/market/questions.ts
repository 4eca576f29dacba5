import { sql, type Transaction } from "kysely";
import type { Database } from "../database/openDatabase";
import type { Ground } from "../frame/Subject";
import { serverLog } from "../frame/serverLog";
import type { DeckQuestion } from "./makeQuestions";
import { openStoredPackage } from "./openStoredPackage";
import { readPackage } from "./readPackage";
import type { MarketTables } from "./tables";

/** A question as it is stored: no two of all decks share an id. */
interface StoredQuestion extends DeckQuestion {
  readonly id: number;
}

/** The parameters of one statement are limited. */
const atOnce = 1000;

/** In place of those that the deck had. */
export async function storeQuestions(
  changing: Transaction<MarketTables>,
  deckId: number,
  questions: readonly DeckQuestion[],
) {
  await changing.deleteFrom("market_questions").where("deck_id", "=", deckId).execute();
  for (let start = 0; start < questions.length; start += atOnce) {
    const rows = questions.slice(start, start + atOnce).map(({ options, correct, ...question }) => ({
      ...question,
      deck_id: deckId,
      options: JSON.stringify(options),
      correct: JSON.stringify(correct),
    }));
    await changing.insertInto("market_questions").values(rows).execute();
  }
  await changing
    .updateTable("market_decks")
    .set({ question_count: questions.length })
    .where("id", "=", deckId)
    .execute();
}

/** How many questions a deck has; nothing where there is no such deck. Older decks get theirs from their stored package. */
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
  return database.transaction().execute(async (changing) => {
    const counted = await changing
      .selectFrom("market_decks")
      .select("question_count")
      .where("id", "=", deckId)
      .forUpdate()
      .executeTakeFirst();
    // Somebody else was first, or has taken the deck away.
    if (!counted || counted.question_count !== null) return counted?.question_count ?? undefined;
    await storeQuestions(changing, deckId, questions);
    return questions.length;
  });
}

/** Before anybody plays them: lists say which decks can be played. */
export async function countAllQuestions({ database }: Ground<MarketTables>): Promise<void> {
  const decks = await database
    .selectFrom("market_decks")
    .select("id")
    .where("question_count", "is", null)
    .execute();
  for (const { id } of decks)
    await countQuestions(database, id).catch((error) =>
      serverLog.error(`The questions of deck ${id} were not made`, error),
    );
}

/** Some of a deck's questions, in any order. */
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
