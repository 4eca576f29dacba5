import type { CardId, DeckId } from "../../../core/db/ids";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { daysUntilDue } from "../../schedule/due";
import type { Rating } from "../../schedule/Rating";
import type { ExtendedStudyConfig } from "../../schedule/scheduleCards";

/** One study session: its cards, and how far the learner has come. */
export interface DailyCardSessionState {
  /** `undefined` for all decks. */
  readonly deckId?: DeckId;
  readonly queue: readonly DailyCardItem[];
  /** Cards after the queue, to be loaded later: the first one must not wait, and long notes take memory. */
  readonly pendingIds: readonly CardId[];
  /** Equal to the length of the queue at its end. */
  readonly currentIndex: number;
  readonly isLoading: boolean;
  /** Why cards could not be loaded. */
  readonly error?: unknown;
  /** New cards and due reviews that were held back by the daily limits. */
  readonly remainingNewCount: number;
  readonly remainingReviewCount: number;
  readonly extended?: ExtendedStudyConfig;
  /** Whether the cards are not in the collection. Then nothing is stored. */
  readonly isPreview: boolean;
  /** The rating of each card in this round. A card is rated once per round, however often it is shown. */
  readonly ratings: ReadonlyMap<CardId, Rating>;
  /** Rated cards that still have a learning step, with the time when it is due. */
  readonly inSteps: ReadonlyMap<CardId, number>;
  /** Buried cards: another card of their note has been answered. */
  readonly buried: ReadonlySet<CardId>;
  /** Cards that the learner has moved since. The daily limits of their former decks have allowed them. */
  readonly moved: ReadonlySet<CardId>;
  /** When the current card was shown, by `answerClockProvider`. */
  readonly shownAt: number;
}

export const emptySession: DailyCardSessionState = {
  queue: [],
  pendingIds: [],
  currentIndex: 0,
  isLoading: true,
  remainingNewCount: 0,
  remainingReviewCount: 0,
  isPreview: false,
  ratings: new Map(),
  inSteps: new Map(),
  buried: new Set(),
  moved: new Set(),
  shownAt: 0,
};

export function currentItem({ queue, currentIndex }: DailyCardSessionState): DailyCardItem | undefined {
  return queue[currentIndex];
}

/**
 * Identifies one appearance of a card, which may come up several times in the queue. The result stays the
 * same when other cards leave the queue.
 */
export function showingAt(queue: DailyCardSessionState["queue"], index: number): string {
  const id = queue[index]?.card.id;
  return `${id} ${queue.slice(0, index).filter(({ card }) => card.id === id).length}`;
}

/** Whether the current card has its rating, so that the learner can only move on. */
export function isRated(session: DailyCardSessionState): boolean {
  const item = currentItem(session);
  return item !== undefined && session.ratings.has(item.card.id);
}

export function cardCount({ queue, pendingIds }: DailyCardSessionState): number {
  return queue.length + pendingIds.length;
}

/** Counts the cards, and those that are done. A card that comes up again counts once. */
export function progressOf({ queue, pendingIds, currentIndex }: DailyCardSessionState) {
  const countFrom = (index: number) =>
    new Set(queue.slice(index).map(({ card }) => card.id)).size + pendingIds.length;
  const count = countFrom(0);
  return { count, passed: count - countFrom(currentIndex) };
}

/** How many cards to keep loaded, including the current one. */
const loadedCount = 50;

/** Returns the ids of the cards that should be loaded now. */
export function nextPending({ queue, currentIndex, pendingIds }: DailyCardSessionState): readonly CardId[] {
  const ready = queue.length - currentIndex;
  return ready > loadedCount / 2 ? [] : pendingIds.slice(0, loadedCount - ready);
}

/** Whether a card is still to be rated: it may have been suspended, buried or studied elsewhere since. */
const isStillDue = ({ extended }: DailyCardSessionState, { card }: DailyCardItem, now: number) =>
  extended ? card.queue >= 0 : daysUntilDue(card, now) === 0;

/** Adds loaded cards to the queue, but none that are no longer due. */
export function addLoaded(
  requestedIds: readonly CardId[],
  loadedItems: readonly DailyCardItem[],
  now: number,
): SessionChange {
  const requested = new Set(requestedIds);
  return (session) => ({
    ...session,
    queue: [
      ...session.queue,
      ...loadedItems.filter((item) => isStillDue(session, item, now) && !session.buried.has(item.card.id)),
    ],
    pendingIds: session.pendingIds.filter((id) => !requested.has(id)),
  });
}

export function isFinished(session: DailyCardSessionState): boolean {
  return !session.isLoading && session.error === undefined && session.currentIndex >= cardCount(session);
}

export type DailySessionFinishReason = "allCompleted" | "newLimitReached" | "reviewLimitReached";

export function finishReasonOf({
  remainingNewCount,
  remainingReviewCount,
}: DailyCardSessionState): DailySessionFinishReason {
  if (remainingReviewCount > 0) return "reviewLimitReached";
  return remainingNewCount > 0 ? "newLimitReached" : "allCompleted";
}

export function recordRating(cardId: CardId, rating: Rating, nextStepAt?: number): SessionChange {
  return (session) => ({
    ...session,
    ratings: new Map(session.ratings).set(cardId, rating),
    inSteps: nextStepAt === undefined ? session.inSteps : new Map(session.inSteps).set(cardId, nextStepAt),
  });
}

/** Learning steps that are due within this time are shown at the end of a session, without waiting. */
const learnAheadMs = 20 * 60_000;

/** Once all cards are done, returns those with another learning step that is due soon. */
export function nextRound(session: DailyCardSessionState, now: number): DailyCardItem[] {
  if (!isFinished(session)) return [];
  const dueSoon = [...session.inSteps]
    .filter(([, at]) => at <= now + learnAheadMs)
    .sort(([, a], [, b]) => a - b);
  return dueSoon.flatMap(([id]) => session.queue.find(({ card }) => card.id === id) ?? []);
}

/** Adds cards to the queue, maybe again, for a new rating. Those of `laterIds` are loaded later. */
export function beginRound(items: readonly DailyCardItem[], laterIds: readonly CardId[] = []): SessionChange {
  const ids = new Set([...items.map(({ card }) => card.id), ...laterIds]);
  const without = <Value>(map: ReadonlyMap<CardId, Value>) =>
    new Map([...map].filter(([id]) => !ids.has(id)));
  const others = (cardIds: ReadonlySet<CardId>) => new Set([...cardIds].filter((id) => !ids.has(id)));
  return (session) => ({
    ...session,
    queue: [...session.queue, ...items],
    pendingIds: [...session.pendingIds, ...laterIds],
    ratings: without(session.ratings),
    inSteps: without(session.inSteps),
    buried: others(session.buried),
    moved: others(session.moved),
  });
}

/** Whether ratings change the collection. Those of self-tests and previews do not. */
export function isRecorded({ isPreview, extended }: DailyCardSessionState): boolean {
  return !isPreview && extended?.mode !== "cramMode";
}

export type SessionChange = (session: DailyCardSessionState) => DailyCardSessionState;

/** Returns the cards that still need a rating, each once. */
function skippedCards({ queue, ratings, buried }: DailyCardSessionState): DailyCardItem[] {
  const skipped = queue.filter(({ card }) => !ratings.has(card.id) && !buried.has(card.id));
  return [...new Map(skipped.map((item) => [item.card.id, item])).values()];
}

/** At the end of the queue, adds the skipped cards again. A preview needs no ratings, so it just ends. */
const withSkippedCards: SessionChange = (session) => {
  const { queue, currentIndex, pendingIds, isPreview, error } = session;
  const isAtEnd = currentIndex >= queue.length && pendingIds.length === 0 && error === undefined;
  return isAtEnd && !isPreview ? { ...session, queue: [...queue, ...skippedCards(session)] } : session;
};

/** Also moves past the last card, which ends the session if all cards are rated. */
export const nextCard: SessionChange = (session) => {
  const { queue, currentIndex, pendingIds } = session;
  const isWaiting = pendingIds.length > 0 && currentIndex + 1 >= queue.length;
  if (currentIndex >= queue.length || isWaiting) return session;
  return withSkippedCards({ ...session, currentIndex: currentIndex + 1 });
};

/** Whether there is another card to show if the current one is not rated. */
export function canSkip(session: DailyCardSessionState): boolean {
  const { queue, currentIndex, isPreview } = session;
  if (currentIndex + 1 < queue.length) return true;
  const currentId = currentItem(session)?.card.id;
  return !isPreview && skippedCards(session).some((item) => item.card.id !== currentId);
}

export const previousCard: SessionChange = (session) =>
  session.currentIndex > 0 ? { ...session, currentIndex: session.currentIndex - 1 } : session;

/**
 * Replaces cards by their current versions. Removes those that have been deleted, and unrated ones that
 * are no longer due. The learner stays at the same card.
 */
export function refreshItems(
  requestedItems: readonly DailyCardItem[],
  loadedItems: readonly DailyCardItem[],
  now: number,
): SessionChange {
  const requestedIds = new Set(requestedItems.map((item) => item.card.id));
  const refreshed = new Map(loadedItems.map((item) => [item.card.id, item]));
  return (session) => {
    const refresh = (items: readonly DailyCardItem[]) =>
      items.flatMap((item) => {
        const { id } = item.card;
        if (!requestedIds.has(id)) return item;
        const current = refreshed.get(id);
        return current && (session.ratings.has(id) || isStillDue(session, current, now)) ? current : [];
      });
    const moved = requestedItems
      .map(({ card }) => card)
      .filter(({ id, did }) => did !== (refreshed.get(id)?.card.did ?? did));
    return withSkippedCards({
      ...session,
      queue: refresh(session.queue),
      currentIndex: refresh(session.queue.slice(0, session.currentIndex)).length,
      moved: new Set([...session.moved, ...moved.map(({ id }) => id)]),
    });
  };
}

/** Removes buried cards from the queue, unless they were shown or rated: `currentIndex` would change. */
export function buryCards(cardIds: readonly CardId[]): SessionChange {
  return (session) => ({
    ...session,
    buried: new Set([...session.buried, ...cardIds]),
    pendingIds: session.pendingIds.filter((id) => !cardIds.includes(id)),
    queue: session.queue.filter(
      ({ card }, place) =>
        place <= session.currentIndex || session.ratings.has(card.id) || !cardIds.includes(card.id),
    ),
  });
}
