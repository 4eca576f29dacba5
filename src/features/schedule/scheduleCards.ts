import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { CardId, DeckId } from "../../core/db/ids";
import { endOfStudyDay } from "../../core/text/days";
import { isInDeckSubtree } from "../../core/text/deckNames";
import { allDecks, readDecksToday, remainingByDeck } from "./decksToday";
import { pileConditions } from "./due";
import type { ReviewOrder } from "./ReviewOrder";
import { noLimit, type StudyLimits } from "./StudyLimits";
import {
  maxPileLength,
  pileReader,
  type QueuedCard,
  readCards,
  readTodaysPiles,
  readWithinLimits,
  type StudiedDecks,
} from "./todaysPiles";

/** Study beyond the day's goal. */
type ExtendedStudyMode = "reviewAhead" | "extraNewCards" | "cramMode" | "forgottenAndStarred";

export interface ExtendedStudyConfig {
  readonly mode: ExtendedStudyMode;
  /** For `reviewAhead`. */
  readonly aheadDays?: number;
  /** For `extraNewCards`. */
  readonly extraNewCount?: number;
}

export interface DaysStudy {
  /** Includes its subdecks. Without one, all decks are studied. */
  readonly deckId?: DeckId;
  /** Extra study, which has no limits. */
  readonly extended?: ExtendedStudyConfig;
  readonly limits: StudyLimits;
  readonly order?: ReviewOrder;
  readonly now: number;
  /** Returns numbers from 0 to below 1. */
  readonly random: () => number;
}

export interface ScheduledCardBatch {
  readonly cardIds: readonly CardId[];
  /** Counts what the limits hold back. This takes longer than to select the cards. */
  countKeptBack(): Promise<KeptBack>;
}

export interface KeptBack {
  readonly remainingNewCount: number;
  readonly remainingReviewCount: number;
}

export const nothingKeptBack: KeptBack = { remainingNewCount: 0, remainingReviewCount: 0 };

/**
 * Selects the cards to study now: first those in learning steps, then reviews, then new ones. Each group is
 * in the order of due times, unless the learner wants another one.
 */
export async function scheduleCards(
  reader: CollectionReader,
  { deckId, extended, limits, order, now, random }: DaysStudy,
): Promise<ScheduledCardBatch> {
  const allDecksToday = await readDecksToday(reader, now);
  const top = allDecksToday.find((deck) => deck.id === deckId);
  const decks = allDecksToday.filter((deck) => deckId === undefined || (top && isInDeckSubtree(deck, top)));
  const study = {
    decks,
    top: top?.name ?? allDecks,
    remaining: remainingByDeck(allDecksToday, limits),
    until: endOfStudyDay(now),
  };
  if (extended) {
    const cardIds = idsOf(await readExtended(reader, { ...study, now }, extended));
    const chosen = extended.mode === "cramMode" ? shuffled(cardIds, random).slice(0, maxPileLength) : cardIds;
    return { cardIds: chosen, countKeptBack: async () => nothingKeptBack };
  }
  const piles = await readTodaysPiles(reader, study);
  const reviews = order === "random" ? shuffled(piles.review, random) : piles.review;
  return {
    cardIds: idsOf([...piles.learning, ...reviews, ...piles.new]),
    async countKeptBack() {
      const { new: remainingNewCount, review: remainingReviewCount } = await piles.countKeptBack();
      return { remainingNewCount, remainingReviewCount };
    },
  };
}

async function readExtended(
  reader: CollectionReader,
  { now, ...study }: StudiedDecks & { now: number },
  { mode, aheadDays = 1, extraNewCount = 10 }: ExtendedStudyConfig,
): Promise<readonly QueuedCard[]> {
  const { decks } = study;
  if (mode === "extraNewCards") {
    const any = { new: noLimit, review: noLimit };
    const studied = () => ({ ...any, new: extraNewCount });
    const remaining = { ...study.remaining, own: () => any, studied };
    return (await readWithinLimits(pileReader(reader), { ...study, remaining, pile: "new" })).cards;
  }
  const pile = {
    reviewAhead: { condition: pileConditions.review, limit: maxPileLength },
    cramMode: { condition: "queue >= 0", limit: -1 },
    forgottenAndStarred: {
      // `lapses` does not count wrong answers in the first learning steps, but the review log has them.
      condition: `queue >= 0 AND (queue = 3 OR lapses >= 1 OR flags >= 1
        OR id IN (SELECT cid FROM revlog WHERE ease = 1))`,
      limit: maxPileLength,
    },
  }[mode];
  const until = endOfStudyDay(now, mode === "reviewAhead" ? aheadDays : 0);
  return readCards(reader, { ...pile, decks, until });
}

const idsOf = (cards: readonly QueuedCard[]) => cards.map((card) => card.id);

function shuffled<Item>(items: readonly Item[], random: () => number): Item[] {
  const mixed = [...items];
  for (let last = mixed.length - 1; last > 0; last -= 1) {
    const other = Math.floor(random() * (last + 1));
    [mixed[last], mixed[other]] = [mixed[other]!, mixed[last]!];
  }
  return mixed;
}
