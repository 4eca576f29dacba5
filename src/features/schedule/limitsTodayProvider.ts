import { type AnkiCard, CardQueue } from "../../core/db/AnkiCard";
import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { type Day, dayOf } from "../../core/text/days";
import { deckAndAbove } from "../../core/text/deckNames";
import {
  allDecks,
  type DeckToday,
  type RemainingLimits,
  readDecksToday,
  remainingByDeck,
} from "./decksToday";
import type { StudyLimits } from "./StudyLimits";

interface ReachedLimit {
  /** The limit of a deck, or the global one. */
  readonly kind: "packLimit" | "globalLimit";
  /** The cards studied today that count towards it. */
  readonly count: number;
}

type LimitedCard = Pick<AnkiCard, "did" | "queue">;

interface CardToStudy {
  readonly card: LimitedCard;
  /** The studied deck. Without one, all decks. */
  readonly deckId?: DeckId;
  readonly limits: StudyLimits;
  readonly now: number;
}

const pileOf = ({ queue }: LimitedCard): keyof RemainingLimits | undefined =>
  queue === CardQueue.new ? "new" : queue === CardQueue.review ? "review" : undefined;

/**
 * Tracks how much of the day's limits is used. Every rating waits for this, so the day's answers are read
 * from the database once, and later ones are counted in memory.
 */
class LimitsToday {
  private day: Day | undefined;
  private decks: readonly DeckToday[] = [];

  constructor(private readonly reader: CollectionReader) {}

  /** Returns the limit that forbids a card. There is one only if a limit was lowered during a session. */
  async reachedBy({ card, deckId, limits, now }: CardToStudy): Promise<ReachedLimit | undefined> {
    const pile = pileOf(card);
    if (!pile) return undefined;
    if (this.day !== dayOf(now)) {
      this.decks = await readDecksToday(this.reader, now);
      this.day = dayOf(now);
    }
    const nameOf = (id?: DeckId) => this.decks.find((deck) => deck.id === id)?.name ?? allDecks;
    const remaining = remainingByDeck(this.decks, limits);
    const full = deckAndAbove(nameOf(card.did)).find((name) => remaining.own(name)[pile] < 1);
    if (full !== undefined) return { kind: "packLimit", count: remaining.answered(full)[pile] };
    const top = nameOf(deckId);
    return remaining.studied(top)[pile] < 1
      ? { kind: "globalLimit", count: remaining.answered(top)[pile] }
      : undefined;
  }

  /** Call it for a card's first answer of the day. */
  count(card: LimitedCard) {
    const key = { new: "answeredNew", review: "answeredReview" } as const;
    const pile = pileOf(card);
    if (!pile) return;
    this.decks = this.decks.map((deck) =>
      deck.id === card.did ? { ...deck, [key[pile]]: deck[key[pile]] + 1 } : deck,
    );
  }
}

/** Recreated after each change of the collection. Ratings do not count as changes. */
export const limitsTodayProvider = atom((get) => {
  get(collectionChangeCounter);
  return new LimitsToday(get(appDatabaseProvider));
});
