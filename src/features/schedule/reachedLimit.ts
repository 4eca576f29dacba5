import { type AnkiCard, CardQueue } from "../../core/db/AnkiCard";
import type { AppDatabase, CollectionReader, JobKey } from "../../core/db/engine/AppDatabase";
import { databaseJob } from "../../core/db/engine/DatabaseServer";
import type { DeckId } from "../../core/db/ids";
import { deckAndAbove } from "../../core/text/deckNames";
import { allDecks, readDecksToday, roomsToday } from "./decksToday";
import type { StudyLimits } from "./StudyLimits";

export interface ReachedLimit {
  /** That of a deck, or the general one. */
  readonly kind: "packLimit" | "globalLimit";
  /** Cards that were studied under it today. */
  readonly count: number;
}

interface CardToStudy {
  readonly card: Pick<AnkiCard, "did" | "queue">;
  /** The deck that is studied; none for all. */
  readonly deckId?: DeckId;
  readonly limits: StudyLimits;
  readonly now: number;
}

const job: JobKey<CardToStudy, ReachedLimit | undefined> = { name: "reachedLimit" };

/**
 * Which of the day's limits forbids a card, if any. A session brings none that is forbidden, but it may lie open while a
 * limit is lowered.
 */
export const reachedLimit = (database: AppDatabase, study: CardToStudy) => database.runJob(job, study);

/** Beside the database: each new rating waits for it. */
export const reachedLimitJobs = databaseJob(job, (study, { read }) =>
  read((connection) => findReachedLimit(connection, study)),
);

async function findReachedLimit(
  reader: CollectionReader,
  { card, deckId, limits, now }: CardToStudy,
): Promise<ReachedLimit | undefined> {
  if (card.queue !== CardQueue.new && card.queue !== CardQueue.review) return undefined;
  const pile = card.queue === CardQueue.new ? "new" : "review";
  const decks = await readDecksToday(reader, now);
  const nameOf = (id?: DeckId) => decks.find((deck) => deck.id === id)?.name ?? allDecks;
  const rooms = roomsToday(decks, limits);
  const full = deckAndAbove(nameOf(card.did)).find((name) => rooms.own(name)[pile] < 1);
  if (full !== undefined) return { kind: "packLimit", count: rooms.answered(full)[pile] };
  const top = nameOf(deckId);
  return rooms.studied(top)[pile] < 1 ? { kind: "globalLimit", count: rooms.answered(top)[pile] } : undefined;
}
