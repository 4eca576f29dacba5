import type { AnkiCard } from "../../core/db/AnkiCard";
import type { DeckConfig } from "../../core/db/DeckConfig";
import type { AppDatabase, JobKey } from "../../core/db/engine/AppDatabase";
import { type Outcome, outcomeOf } from "../../core/db/engine/changeCollection";
import { Refusal } from "../../core/db/engine/DatabaseError";
import { databaseJob } from "../../core/db/engine/DatabaseServer";
import { freeId } from "../../core/db/engine/freeId";
import { inSeconds } from "../../core/db/engine/inSeconds";
import type { SqliteConnection } from "../../core/db/engine/SqliteConnection";
import { insertStatement } from "../../core/db/engine/TableRow";
import type { CardId } from "../../core/db/ids";
import { revlogTable } from "../../core/db/tables";
import { type LeechAction, treatLeech } from "./leeches";
import { writeMemoryState } from "./memoryState";
import { nextReview } from "./nextReview";
import { Rating } from "./Rating";
import { State } from "./Scheduler";
import { burySiblings } from "./siblings";
import { texts } from "./texts";

export interface AnsweredCard {
  cardId: CardId;
  rating: Rating;
  answerMs: number;
  /** Extra study beyond the day's goal, which the limits do not count. */
  isExtra?: boolean;
  options: DeckConfig;
  now: number;
}

/** What the learner should know about a stored rating. */
export interface StoredReview {
  readonly leech?: LeechAction;
  /** When the card is due again, if it is in a learning step. */
  readonly nextStepAt?: number;
  /** Other cards of the note, which were buried. */
  readonly buried: readonly CardId[];
}

const storeReview: JobKey<AnsweredCard, StoredReview> = { name: "storeReview" };

/**
 * Stores a rating in one transaction: the card's next state, and an entry in the review log. Lists do not
 * reload after each rating: the session reports the change at its end.
 */
export function submitReview(database: AppDatabase, answered: AnsweredCard): Promise<Outcome<StoredReview>> {
  return outcomeOf(database.runJob(storeReview, answered), texts.reviewNotSaved);
}

/** Runs in the database worker, since the next card waits for it: one round trip instead of four. */
export const reviewJobs = databaseJob(storeReview, (answered, { write }) =>
  write((connection) => writeReview(connection, answered), { quiet: true }),
);

/** The type of a log entry, by the type that the card had before. */
const logTypes: Record<number, number> = { 0: 0, 1: 0, 2: 1, 3: 2 };

/** Changes only the columns for studying. The others lead a card in a filtered deck back to its own deck. */
async function writeReview(
  connection: SqliteConnection,
  { cardId, rating, answerMs, isExtra = false, options, now }: AnsweredCard,
): Promise<StoredReview> {
  const [card] = connection.rows<AnkiCard & { lastReview: number | null }>(
    "SELECT *, (SELECT max(id) FROM revlog WHERE cid = cards.id) AS lastReview FROM cards WHERE id = ?",
    [cardId],
  );
  if (!card) throw new Refusal(texts.cardGone);
  const lastReview = card.lastReview ?? undefined;
  const { state, step, memory, due, interval } = nextReview(card, { rating, options, lastReview, now });
  // A wrong answer in the first learning steps is no lapse, since the card was never known.
  const isForgotten = rating === Rating.again && card.type === State.review;
  const lapses = card.lapses + Number(isForgotten);
  connection.run(
    `UPDATE cards SET mod = ?, usn = -1, type = ?, queue = ?, due = ?, ivl = ?, reps = reps + 1,
       lapses = ?, data = ? WHERE id = ?`,
    [
      inSeconds(now),
      state,
      state,
      Math.round(due / 1000),
      interval ?? 0,
      lapses,
      writeMemoryState(card.data, { memory, step: state === State.review ? undefined : step }),
      cardId,
    ],
  );
  const log = insertStatement(revlogTable, {
    id: await freeId(connection, [revlogTable], now),
    cid: cardId,
    usn: -1,
    ease: rating,
    ivl: interval ?? -Math.trunc((due - now) / 1000),
    lastIvl: card.ivl,
    factor: Math.round((memory?.stability ?? 0) * 1000),
    time: answerMs,
    type: logTypes[card.type] ?? 0,
    isExtra,
  });
  connection.run(log.sql, log.params);
  const leech = isForgotten ? treatLeech(connection, { card, lapses, options }) : undefined;
  return {
    leech,
    nextStepAt: state === State.review || leech === "suspended" ? undefined : due,
    buried: burySiblings(connection, { card, options, now }),
  };
}
