import { type AnkiCard, CardQueue } from "../../core/db/AnkiCard";
import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { type Day, dayOf } from "../../core/text/days";
import { deckAndAbove } from "../../core/text/deckNames";
import { allDecks, type DeckToday, type Room, readDecksToday, roomsToday } from "./decksToday";
import type { StudyLimits } from "./StudyLimits";

interface ReachedLimit {
  /** That of a deck, or the general one. */
  readonly kind: "packLimit" | "globalLimit";
  /** Cards that were studied under it today. */
  readonly count: number;
}

type LimitedCard = Pick<AnkiCard, "did" | "queue">;

interface CardToStudy {
  readonly card: LimitedCard;
  /** The deck that is studied; none for all. */
  readonly deckId?: DeckId;
  readonly limits: StudyLimits;
  readonly now: number;
}

const pileOf = ({ queue }: LimitedCard): keyof Room | undefined =>
  queue === CardQueue.new ? "new" : queue === CardQueue.review ? "review" : undefined;

/**
 * How far the day's limits are used. Each new rating waits for it, so what was answered today is read once, and counted on
 * from there.
 */
class LimitsToday {
  private day: Day | undefined;
  private decks: readonly DeckToday[] = [];

  constructor(private readonly reader: CollectionReader) {}

  /**
   * Which limit forbids a card, if any. A session brings none that is forbidden, but it may lie open while a limit is
   * lowered.
   */
  async reachedBy({ card, deckId, limits, now }: CardToStudy): Promise<ReachedLimit | undefined> {
    const pile = pileOf(card);
    if (!pile) return undefined;
    if (this.day !== dayOf(now)) {
      this.decks = await readDecksToday(this.reader, now);
      this.day = dayOf(now);
    }
    const nameOf = (id?: DeckId) => this.decks.find((deck) => deck.id === id)?.name ?? allDecks;
    const rooms = roomsToday(this.decks, limits);
    const full = deckAndAbove(nameOf(card.did)).find((name) => rooms.own(name)[pile] < 1);
    if (full !== undefined) return { kind: "packLimit", count: rooms.answered(full)[pile] };
    const top = nameOf(deckId);
    return rooms.studied(top)[pile] < 1
      ? { kind: "globalLimit", count: rooms.answered(top)[pile] }
      : undefined;
  }

  /** For the first answer of a card today. */
  count(card: LimitedCard) {
    const key = { new: "answeredNew", review: "answeredReview" } as const;
    const pile = pileOf(card);
    if (!pile) return;
    this.decks = this.decks.map((deck) =>
      deck.id === card.did ? { ...deck, [key[pile]]: deck[key[pile]] + 1 } : deck,
    );
  }
}

/** Another one after each change of the collection. Ratings are no such change. */
export const limitsTodayProvider = atom((get) => {
  get(collectionChangeCounter);
  return new LimitsToday(get(appDatabaseProvider));
});
