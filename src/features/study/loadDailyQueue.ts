import type { CollectionReader } from "../../core/db/AppDatabase";
import { deckIdsWithDescendants } from "../../core/db/DeckRepository";
import type { DeckId } from "../../core/db/ids";
import type { DailyCardItem } from "./DailyCardItem";
import { answeredToday, readLimitedDeck, remainingToday } from "./due";
import { loadCardItems } from "./loadCardItems";
import type { StudyLimits } from "./StudyLimits";
import { type ExtendedStudyConfig, type ScheduledCardBatch, scheduleCards } from "./scheduleCards";

export interface DailyQueue extends Omit<ScheduledCardBatch, "cardIds"> {
  readonly queue: readonly DailyCardItem[];
}

/** Today's cards. Ids come first, and texts only for the cards that are studied: a large deck opens like a small one. */
export async function loadDailyQueue(
  reader: CollectionReader,
  study: {
    /** Studied with the decks below it; none for all decks. */
    deckId?: DeckId;
    extended?: ExtendedStudyConfig;
    limits: StudyLimits;
    now: number;
    random: () => number;
  },
): Promise<DailyQueue> {
  const { deckId, extended, limits, now, random } = study;
  const [deckIds, deck] = await Promise.all([
    deckId === undefined ? readDeckIds(reader) : deckIdsWithDescendants(reader, deckId),
    deckId === undefined ? undefined : readLimitedDeck(reader, deckId),
  ]);
  const left = remainingToday(await answeredToday(reader, now, deckIds), limits, deck);
  const { cardIds, ...remaining } = await scheduleCards(reader, {
    deckIds,
    now,
    extended,
    newLimit: left.new,
    reviewLimit: left.review,
    random,
  });
  return { queue: await loadCardItems(reader, cardIds), ...remaining };
}

async function readDeckIds(reader: CollectionReader): Promise<DeckId[]> {
  return (await reader.runSelect<{ id: DeckId }>("SELECT id FROM decks")).map((deck) => deck.id);
}
