import { AppLogger } from "../../../core/AppLogger";
import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { DeckId } from "../../../core/db/ids";
import { atom, type WritableAtom } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import type { Clock } from "../../../platform/Clock";
import { DailyCardItem } from "../../cards/DailyCardItem";
import { loadCardItems } from "../../cards/loadCardItems";
import { ReviewOrderNotifier } from "../../schedule/ReviewOrder";
import { StudyLimitsNotifier } from "../../schedule/StudyLimits";
import { type ExtendedStudyConfig, nothingKeptBack } from "../../schedule/scheduleCards";
import { answerClockProvider } from "./answerClockProvider";
import {
  addLoaded,
  beginRound,
  cardCount,
  currentItem,
  type DailyCardSessionState,
  emptySession,
  isFinished,
  nextPending,
  nextRound,
  renewItems,
  type SessionChange,
} from "./DailyCardSessionState";
import { readKeptBack, readTodaysCards } from "./readTodaysCards";

/**
 * What an open study page holds. Each opening makes its own:
 * `const [session] = useState(() => dailyCardSession(deckId))`.
 */
export interface StudySession {
  /** Loads when a page first looks. `set(session.state, nextCard)` moves on. */
  readonly state: WritableAtom<DailyCardSessionState, [SessionChange], void>;
  /** Puts the queue together anew: to retry, to go on, or for extra study. The result is its length. */
  readonly start: WritableAtom<null, [ExtendedStudyConfig?], Promise<number>>;
  /** For `rateCard`: one is at work. Not a part of the state, so that the page is drawn once for a rating, not twice. */
  readonly isRating: WritableAtom<boolean, [boolean], void>;
  /** For `rateCard`: a review of this session was stored. */
  readonly noteReview: WritableAtom<null, [], void>;
}

/** One deck with those below it, or all decks. */
export function dailyCardSession(deckId?: DeckId): StudySession {
  const current = atom<DailyCardSessionState>({ ...emptySession, deckId });
  const starts = atom(0);

  const start = atom(null, async (get, set, extended?: ExtendedStudyConfig) => {
    const ownStart = get(starts) + 1;
    set(starts, ownStart);
    const isOvertaken = () => get(starts) !== ownStart;
    const loading = { ...emptySession, deckId, extended };
    // The end of a session stays in view until there is more to study, and for good where there is nothing.
    if (!extended) set(current, loading);
    try {
      const database = get(appDatabaseProvider);
      const study = {
        deckId,
        extended,
        limits: get(StudyLimitsNotifier),
        order: get(ReviewOrderNotifier),
        now: get(clockProvider).now(),
      };
      const { first, others: pendingIds } = await readTodaysCards(database, study);
      if (isOvertaken() || (extended && first.length === 0)) return 0;
      const remaining = extended ? Promise.resolve(nothingKeptBack) : readKeptBack(database, study);
      const queue = first.map((parts) => new DailyCardItem(parts));
      const session = { ...loading, queue, pendingIds, isLoading: false };
      // Where there is no card, the end speaks of them at once.
      const known = queue.length === 0 ? await remaining : nothingKeptBack;
      if (isOvertaken()) return 0;
      set(current, { ...session, ...known, shownAt: get(answerClockProvider).now() });
      void set(loadAhead);
      void remaining.then(
        (keptBack) => isOvertaken() || set(current, (now) => ({ ...now, ...keptBack })),
        (error) => AppLogger.warning("[Study] What the limits keep back is not known", error),
      );
      return cardCount(session);
    } catch (error) {
      if (!isOvertaken()) set(current, failed(loading, error));
      return 0;
    }
  });

  const isLoadingAhead = atom(false);
  const loadAhead = atom(null, async (get, set): Promise<void> => {
    const ownStart = get(starts);
    const asked = nextPending(get(current));
    if (asked.length === 0 || get(isLoadingAhead)) return;
    set(isLoadingAhead, true);
    const change = await loadCardItems(get(appDatabaseProvider), asked).then(
      (found) => addLoaded(asked, found),
      // The cards that are there can still be studied. The failure shows behind the last of them.
      (error): SessionChange =>
        (now) => ({ ...failed(now, error), pendingIds: [] }),
    );
    set(isLoadingAhead, false);
    if (get(starts) === ownStart) set(current, change);
    await set(loadAhead);
  });

  const isOpen = atom(false);
  /** Set while another page lies over the session. */
  const left = atom<{ at: number; changes: number } | undefined>(undefined);
  const hasNews = atom(false);
  /** Lists and counts look again once for the whole session, and not after each rating. */
  const announceReviews = atom(null, (get, set) => {
    if (!get(hasNews)) return;
    set(hasNews, false);
    get(appDatabaseProvider).announceChange();
  });
  const noteReview = atom(null, (get, set) => {
    set(hasNews, true);
    if (!get(isOpen) || isFinished(get(current))) set(announceReviews);
  });

  /** A card may be edited while it is studied: the learner sees the change, and keeps the place. */
  const renew = atom(null, async (get, set, items: readonly DailyCardItem[] = get(current).queue) => {
    if (items.length === 0 || isFinished(get(current))) return;
    const cardIds = [...new Set(items.map((item) => item.card.id))];
    const found = await loadCardItems(get(appDatabaseProvider), cardIds);
    set(state, renewItems(items, found));
  });

  const open = atom(null, (get, set) => {
    set(isOpen, true);
    const before = get(left);
    if (get(starts) === 0) void set(start);
    else if (before) {
      const awayMs = get(answerClockProvider).now() - before.at;
      set(current, (now) => ({ ...now, shownAt: now.shownAt + awayMs }));
      // Another page may have changed the deck's options, or a card.
      if (get(collectionChangeCounter) !== before.changes) void set(renew);
    }
    const stopListening = get(appDatabaseProvider).onChange(() => void set(renew));
    return () => {
      stopListening();
      set(isOpen, false);
      set(announceReviews);
      set(left, { at: get(answerClockProvider).now(), changes: get(collectionChangeCounter) });
    };
  });
  open.onMount = (openSession) => openSession();

  const state = atom(
    (get) => {
      get(open);
      return get(current);
    },
    (get, set, change: SessionChange) => {
      set(current, timed(change, get(answerClockProvider)));
      void set(loadAhead);
      const round = nextRound(get(current), get(clockProvider).now());
      if (round.length > 0) {
        set(current, beginRound(round));
        void set(renew, round);
      } else if (isFinished(get(current))) set(announceReviews);
    },
  );
  return { state, start, isRating: atom(false), noteReview };
}

/** Cards that are not in the collection, handed in whole. */
export function deckPreviewSession(items: readonly DailyCardItem[], startIndex = 0): StudySession {
  const current = atom<DailyCardSessionState>({
    ...emptySession,
    queue: items,
    currentIndex: Math.min(Math.max(startIndex, 0), Math.max(items.length - 1, 0)),
    isLoading: false,
    isPreview: true,
  });
  const open = atom(null, (get, set) =>
    set(current, (now) => ({ ...now, shownAt: get(answerClockProvider).now() })),
  );
  open.onMount = (openSession) => openSession();
  const state = atom(
    (get) => {
      get(open);
      return get(current);
    },
    (get, set, change: SessionChange) => set(current, timed(change, get(answerClockProvider))),
  );
  return {
    state,
    start: atom(null, async () => items.length),
    isRating: atom(false),
    noteReview: atom(null, () => {}),
  };
}

function failed(session: DailyCardSessionState, error: unknown): DailyCardSessionState {
  AppLogger.error("[Study] The cards of this session could not be loaded", error);
  return { ...session, error, isLoading: false };
}

/** The time to think begins anew with each card. */
function timed(change: SessionChange, answerClock: Clock): SessionChange {
  return (before) => {
    const after = change(before);
    const isSameCard = currentItem(before)?.card.id === currentItem(after)?.card.id;
    return isSameCard ? after : { ...after, shownAt: answerClock.now() };
  };
}
