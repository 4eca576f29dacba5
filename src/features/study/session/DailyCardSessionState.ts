import type { CardId, DeckId } from "../../../core/db/ids";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import type { Rating } from "../../schedule/Rating";
import type { ExtendedStudyConfig } from "../../schedule/scheduleCards";

/** One sitting: the cards to study, and how far the learner has come. */
export interface DailyCardSessionState {
  /** None for all decks. */
  readonly deckId?: DeckId;
  readonly queue: readonly DailyCardItem[];
  /** Cards behind the queue whose texts come later: the first card does not wait for them, and long notes take room. */
  readonly pendingIds: readonly CardId[];
  /** Equal to the length of the queue once all have been passed. */
  readonly currentIndex: number;
  readonly isLoading: boolean;
  /** Why the queue could not be loaded. */
  readonly error?: unknown;
  /** New cards and due reviews that the daily limits kept back. */
  readonly remainingNewCount: number;
  readonly remainingReviewCount: number;
  readonly extended?: ExtendedStudyConfig;
  /** Cards that are not in the collection; nothing of them is stored. */
  readonly isPreview: boolean;
  /** What each card was rated in this round. None is rated twice in it, however often it is shown. */
  readonly ratings: ReadonlyMap<CardId, Rating>;
  /** Rated cards that have a learning step before them, with the time when they come again. */
  readonly inSteps: ReadonlyMap<CardId, number>;
  /** They wait for another day, since another card of their note was answered. */
  readonly postponed: ReadonlySet<CardId>;
  /** When the card on screen came up, by the answer clock. */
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
  postponed: new Set(),
  shownAt: 0,
};

export function currentItem({ queue, currentIndex }: DailyCardSessionState): DailyCardItem | undefined {
  return queue[currentIndex];
}

/** The same card may come up several times in one queue. The name of each time stays when others leave the queue. */
export function showingAt(queue: DailyCardSessionState["queue"], index: number): string {
  const id = queue[index]?.card.id;
  return `${id} ${queue.slice(0, index).filter(({ card }) => card.id === id).length}`;
}

/** The card on screen has its rating: whatever the learner does next only moves on. */
export function isRated(session: DailyCardSessionState): boolean {
  const item = currentItem(session);
  return item !== undefined && session.ratings.has(item.card.id);
}

export function cardCount({ queue, pendingIds }: DailyCardSessionState): number {
  return queue.length + pendingIds.length;
}

/** How many cards there are, and how many of them are behind the learner. One that comes again is counted once. */
export function progressOf({ queue, pendingIds, currentIndex }: DailyCardSessionState) {
  const countFrom = (index: number) =>
    new Set(queue.slice(index).map(({ card }) => card.id)).size + pendingIds.length;
  const count = countFrom(0);
  return { count, passed: count - countFrom(currentIndex) };
}

/** So many cards wait behind the one in hand, ready to be shown. */
const ahead = 50;

/** Those to load now. */
export function nextPending({ queue, currentIndex, pendingIds }: DailyCardSessionState): readonly CardId[] {
  const ready = queue.length - currentIndex;
  return ready > ahead / 2 ? [] : pendingIds.slice(0, ahead - ready);
}

/** Those that were suspended meanwhile, or postponed, stay away. */
export function addLoaded(asked: readonly CardId[], found: readonly DailyCardItem[]): SessionChange {
  const wasAsked = new Set(asked);
  return (session) => ({
    ...session,
    queue: [
      ...session.queue,
      ...found.filter(({ card }) => card.queue >= 0 && !session.postponed.has(card.id)),
    ],
    pendingIds: session.pendingIds.filter((id) => !wasAsked.has(id)),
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

export function noteRating(cardId: CardId, rating: Rating, nextStepAt?: number): SessionChange {
  return (session) => ({
    ...session,
    ratings: new Map(session.ratings).set(cardId, rating),
    inSteps: nextStepAt === undefined ? session.inSteps : new Map(session.inSteps).set(cardId, nextStepAt),
  });
}

/** Whoever has come to the end does not wait for a step that is so near. */
const nearMs = 20 * 60_000;

/** What was new or forgotten comes again until it is learnt, once there is nothing else. */
export function nextRound(session: DailyCardSessionState, now: number): DailyCardItem[] {
  if (!isFinished(session)) return [];
  const near = [...session.inSteps].filter(([, at]) => at <= now + nearMs).sort(([, a], [, b]) => a - b);
  return near.flatMap(([id]) => session.queue.find(({ card }) => card.id === id) ?? []);
}

/** They want a rating again. */
export function beginRound(items: readonly DailyCardItem[]): SessionChange {
  const ids = new Set(items.map(({ card }) => card.id));
  const without = <Value>(map: ReadonlyMap<CardId, Value>) =>
    new Map([...map].filter(([id]) => !ids.has(id)));
  return (session) => ({
    ...session,
    queue: [...session.queue, ...items],
    ratings: without(session.ratings),
    inSteps: without(session.inSteps),
  });
}

/** Self-tests and previews change nothing in the collection. */
export function isRecorded({ isPreview, extended }: DailyCardSessionState): boolean {
  return !isPreview && extended?.mode !== "cramMode";
}

export type SessionChange = (session: DailyCardSessionState) => DailyCardSessionState;

/** Cards that still want a rating; each once, though it may have come up several times. */
function skippedCards({ queue, ratings, postponed }: DailyCardSessionState): DailyCardItem[] {
  const skipped = queue.filter(({ card }) => !ratings.has(card.id) && !postponed.has(card.id));
  return [...new Map(skipped.map((item) => [item.card.id, item])).values()];
}

/** Behind the last card, those that were skipped come again. A preview only shows what there is, and ends there. */
const withSkippedCards: SessionChange = (session) => {
  const { queue, currentIndex, pendingIds, isPreview, error } = session;
  const isAtEnd = currentIndex >= queue.length && pendingIds.length === 0 && error === undefined;
  return isAtEnd && !isPreview ? { ...session, queue: [...queue, ...skippedCards(session)] } : session;
};

/** Past the last card too, which ends the session once each has its rating. */
export const nextCard: SessionChange = (session) => {
  const { queue, currentIndex, pendingIds } = session;
  const isWaiting = pendingIds.length > 0 && currentIndex + 1 >= queue.length;
  if (currentIndex >= queue.length || isWaiting) return session;
  return withSkippedCards({ ...session, currentIndex: currentIndex + 1 });
};

/** There is another card to go on with when the one on screen is left without a rating. */
export function canSkip(session: DailyCardSessionState): boolean {
  const { queue, currentIndex, isPreview } = session;
  if (currentIndex + 1 < queue.length) return true;
  const shown = currentItem(session)?.card.id;
  return !isPreview && skippedCards(session).some((item) => item.card.id !== shown);
}

export const previousCard: SessionChange = (session) =>
  session.currentIndex > 0 ? { ...session, currentIndex: session.currentIndex - 1 } : session;

/**
 * Shows cards as they have become meanwhile. Those that were deleted leave the queue, and those that were suspended
 * before they had a rating; the place is kept.
 */
export function renewItems(asked: readonly DailyCardItem[], found: readonly DailyCardItem[]): SessionChange {
  const wasAsked = new Set(asked.map((item) => item.card.id));
  const renewed = new Map(found.map((item) => [item.card.id, item]));
  return (session) => {
    const renew = (items: readonly DailyCardItem[]) =>
      items.flatMap((item) => {
        const { id } = item.card;
        if (!wasAsked.has(id)) return item;
        const now = renewed.get(id);
        return now && (now.card.queue >= 0 || session.ratings.has(id)) ? now : [];
      });
    return withSkippedCards({
      ...session,
      queue: renew(session.queue),
      currentIndex: renew(session.queue.slice(0, session.currentIndex)).length,
    });
  };
}

/** They come up no more. Those that were passed or rated keep their places, or the card in hand would lose its own. */
export function postponeCards(cardIds: readonly CardId[]): SessionChange {
  return (session) => ({
    ...session,
    postponed: new Set([...session.postponed, ...cardIds]),
    pendingIds: session.pendingIds.filter((id) => !cardIds.includes(id)),
    queue: session.queue.filter(
      ({ card }, place) =>
        place <= session.currentIndex || session.ratings.has(card.id) || !cardIds.includes(card.id),
    ),
  });
}
