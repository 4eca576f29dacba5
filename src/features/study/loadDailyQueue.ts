import type { CollectionReader } from "../../core/db/AppDatabase";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { DeckId } from "../../core/db/ids";
import { isInDeckSubtree } from "../../core/text/deckNames";
import type { DailyCardItem } from "./DailyCardItem";
import { answeredToday, limitedDeck, readOptionLimits, remainingToday } from "./due";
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
  const decks = await DeckRepository.getAllDecks(reader);
  const top = decks.find((deck) => deck.id === deckId);
  const studied = deckId === undefined ? decks : decks.filter((deck) => top && isInDeckSubtree(deck, top));
  const deckIds = studied.map((deck) => deck.id);
  const [options, answered] = await Promise.all([
    readOptionLimits(reader),
    answeredToday(reader, now, deckIds),
  ]);
  const left = remainingToday(answered, limits, top && limitedDeck(top, options));
  const { cardIds, ...remaining } = await scheduleCards(reader, {
    deckIds,
    now,
    extended,
    newLimit: left.new,
    reviewLimit: left.review,
    random,
  });
  return { queue: await loadCardItems(reader, { cardIds, decks }), ...remaining };
}
