import type { AnkiDeck } from "../../core/db/AnkiDeck";
import type { CollectionReader } from "../../core/db/AppDatabase";
import { isPlaceholder } from "../../core/db/buildDeckTree";
import { DeckRepository } from "../../core/db/DeckRepository";
import type { DeckId } from "../../core/db/ids";
import { isInDeckSubtree } from "../../core/text/deckNames";
import type { DailyCardItem } from "./DailyCardItem";
import { answeredToday, limitedDeck, readOptionLimits, remainingToday } from "./due";
import { loadCardItems } from "./loadCardItems";
import type { StudyLimits } from "./StudyLimits";
import { type ExtendedStudyConfig, type ScheduledCardBatch, scheduleCards } from "./scheduleCards";

/**
 * What is studied, always with all decks below: a deck, a parent that is no deck itself and so has only its full name,
 * or everything.
 */
export type StudyScope = DeckId | string | null;

export const studyScopeOf = (deck: Pick<AnkiDeck, "id" | "name">): StudyScope =>
  isPlaceholder(deck) ? deck.name : deck.id;

export interface DailyQueue extends Omit<ScheduledCardBatch, "cardIds"> {
  readonly queue: readonly DailyCardItem[];
}

/** Today's cards. Ids come first, and texts only for the cards that are studied: a large deck opens like a small one. */
export async function loadDailyQueue(
  reader: CollectionReader,
  study: {
    scope: StudyScope;
    extended?: ExtendedStudyConfig;
    limits: StudyLimits;
    now: number;
    random: () => number;
  },
): Promise<DailyQueue> {
  const { scope, extended, limits, now, random } = study;
  const decks = await DeckRepository.getAllDecks(reader);
  const top = decks.find((deck) => deck.id === scope);
  const deckIds = decksIn(scope, { decks, top }).map((deck) => deck.id);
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

function decksIn(
  scope: StudyScope,
  { decks, top }: { decks: readonly AnkiDeck[]; top?: AnkiDeck },
): readonly AnkiDeck[] {
  if (scope === null) return decks;
  const root = typeof scope === "string" ? { id: 0, name: scope } : top;
  return root ? decks.filter((deck) => isInDeckSubtree(deck, root)) : [];
}
