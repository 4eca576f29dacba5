import { AppLogger } from "../../../core/AppLogger";
import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { CardId, DeckId } from "../../../core/db/ids";
import { atom, type Getter, type WritableAtom } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { dayOf, studyDayOf } from "../../../core/text/days";
import type { Clock } from "../../../platform/Clock";
import { DailyCardItem } from "../../cards/DailyCardItem";
import { loadCardItems } from "../../cards/loadCardItems";
import { ReviewOrderNotifier } from "../../schedule/ReviewOrder";
import { type StudyLimits, StudyLimitsNotifier } from "../../schedule/StudyLimits";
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
  refreshItems,
  type SessionChange,
} from "./DailyCardSessionState";
import { readKeptBack, readTodaysCards } from "./readTodaysCards";

/** An open study page. Each one creates its own: `const [session] = useState(() => dailyCardSession(id))`. */
export interface StudySession {
  /** Loads its cards on the first subscription. `set(session.state, nextCard)` moves on. */
  readonly state: WritableAtom<DailyCardSessionState, [SessionChange], void>;
  /** Builds a new queue: to retry, to continue, or for extra study. Returns the number of cards. */
  readonly start: WritableAtom<null, [ExtendedStudyConfig?], Promise<number>>;
  /** For `rateCard`: whether a rating is in progress. Not in `state`, so that a rating renders only once. */
  readonly isRating: WritableAtom<boolean, [boolean], void>;
  /** For `rateCard`: reports that a review of this session was stored. */
  readonly reportReview: WritableAtom<null, [], void>;
}

/** Nobody studies longer without a break. */
const longestSittingMs = 4 * 3_600_000;

/** Studies a deck with its subdecks, or all decks. */
export function dailyCardSession(deckId?: DeckId): StudySession {
  const current = atom<DailyCardSessionState>({ ...emptySession, deckId });
  const starts = atom(0);

  /** The state of the collection, the limits and the time when today's cards were last selected. */
  const selection = atom<{ changes: number; limits?: StudyLimits; at: number }>({ changes: 0, at: 0 });
  /** Returns what today's cards depend on. */
  const plan = atom(null, (get, set) => {
    const now = get(clockProvider).now();
    const limits = get(StudyLimitsNotifier);
    set(selection, { changes: get(collectionChangeCounter), limits, at: now });
    return { deckId, limits, order: get(ReviewOrderNotifier), now };
  });

  const start = atom(null, async (get, set, extended?: ExtendedStudyConfig) => {
    const ownStart = get(starts) + 1;
    set(starts, ownStart);
    const isSuperseded = () => get(starts) !== ownStart;
    const loading = { ...emptySession, deckId, extended };
    // For extra study, the finished session stays visible until cards are found, or if there are none.
    if (!extended) set(current, loading);
    try {
      const database = get(appDatabaseProvider);
      const study = { ...set(plan), extended };
      const { first, others: pendingIds } = await readTodaysCards(database, study);
      if (isSuperseded() || (extended && first.length === 0)) return 0;
      const remaining = extended ? Promise.resolve(nothingKeptBack) : readKeptBack(database, study);
      const queue = first.map((parts) => new DailyCardItem(parts));
      const session = { ...loading, queue, pendingIds, isLoading: false };
      // Without any cards, the page needs these numbers immediately.
      const keptBackNow = queue.length === 0 ? await remaining : nothingKeptBack;
      if (isSuperseded()) return 0;
      set(current, { ...session, ...keptBackNow, shownAt: get(answerClockProvider).now() });
      void set(loadAhead);
      void remaining.then(
        (keptBack) => isSuperseded() || set(current, (now) => ({ ...now, ...keptBack })),
        (error) => AppLogger.warning("[Study] Counting the cards beyond the daily limits failed", error),
      );
      return cardCount(session);
    } catch (error) {
      if (!isSuperseded()) set(current, failed(loading, error));
      return 0;
    }
  });

  /**
   * Whether other cards may be due than when the session started: after a night, or because the learner has
   * raised a limit or added cards. A session that only runs past midnight or 4 a.m. ends with its last card.
   */
  const isOutdated = (get: Getter): boolean => {
    const { changes, limits, at } = get(selection);
    const now = get(clockProvider).now();
    if (now - at > longestSittingMs) return true;
    const isSameDay = dayOf(now) === dayOf(at) && studyDayOf(now) === studyDayOf(at);
    return isSameDay && (get(collectionChangeCounter) !== changes || get(StudyLimitsNotifier) !== limits);
  };

  /** Continues a finished session with the cards that are due by now. */
  const catchUp = atom(null, async (get, set) => {
    const ownStart = get(starts);
    set(current, (now) => ({ ...now, isLoading: true }));
    let change: SessionChange = (now) => now;
    try {
      const database = get(appDatabaseProvider);
      const study = set(plan);
      const [{ first, others }, keptBack] = await Promise.all([
        readTodaysCards(database, study),
        readKeptBack(database, study),
      ]);
      // Those that are between two learning steps come again later.
      const isDue = (id: CardId) => !get(current).inSteps.has(id);
      const items = first.filter(({ card }) => isDue(card.id)).map((parts) => new DailyCardItem(parts));
      const addCards = beginRound(items, others.filter(isDue));
      change = (now) => ({ ...addCards(now), ...keptBack });
    } catch (error) {
      AppLogger.warning("[Study] Looking for further cards failed, so the session ends", error);
    }
    if (get(starts) !== ownStart) return;
    set(
      current,
      withThinkingTime((now) => ({ ...change(now), isLoading: false }), get(answerClockProvider)),
    );
    void set(loadAhead);
  });

  const isLoadingAhead = atom(false);
  const loadAhead = atom(null, async (get, set): Promise<void> => {
    if (get(isLoadingAhead)) return;
    set(isLoadingAhead, true);
    // Again, if too few of the loaded cards are still to be studied, or if a new session has started meanwhile.
    for (let ids = nextPending(get(current)); ids.length > 0; ids = nextPending(get(current))) {
      const ownStart = get(starts);
      const cardIds = ids;
      const change = await loadCardItems(get(appDatabaseProvider), cardIds).then(
        (found) => addLoaded(cardIds, found, get(clockProvider).now()),
        // The loaded cards can still be studied. The error appears after the last of them.
        (error): SessionChange =>
          (now) => ({ ...failed(now, error), pendingIds: [] }),
      );
      if (get(starts) === ownStart) set(current, change);
    }
    set(isLoadingAhead, false);
  });

  const isOpen = atom(false);
  /** Set while another page covers this one. */
  const departure = atom<{ at: number; changes: number } | undefined>(undefined);
  const hasNewReviews = atom(false);
  /** Notifies lists and counts once per session, not after each rating. */
  const announceReviews = atom(null, (get, set) => {
    if (!get(hasNewReviews)) return;
    set(hasNewReviews, false);
    get(appDatabaseProvider).announceChange();
  });
  const reportReview = atom(null, (get, set) => {
    set(hasNewReviews, true);
    if (!get(isOpen) || isFinished(get(current))) set(announceReviews);
  });

  /** Reloads cards that may have been edited. The learner sees the changes and stays at the same card. */
  const refresh = atom(null, async (get, set, items: readonly DailyCardItem[] = get(current).queue) => {
    if (items.length === 0 || isFinished(get(current))) return;
    const cardIds = [...new Set(items.map((item) => item.card.id))];
    const found = await loadCardItems(get(appDatabaseProvider), cardIds);
    set(state, refreshItems(items, found, get(clockProvider).now()));
  });

  const open = atom(null, (get, set) => {
    set(isOpen, true);
    const lastDeparture = get(departure);
    if (get(starts) === 0) void set(start);
    else if (lastDeparture) {
      const awayMs = get(answerClockProvider).now() - lastDeparture.at;
      set(current, (now) => ({ ...now, shownAt: now.shownAt + awayMs }));
      // The other page may have changed a card or the deck's options.
      if (get(collectionChangeCounter) !== lastDeparture.changes) void set(refresh);
    }
    const stopListening = get(appDatabaseProvider).onChange(() => void set(refresh));
    return () => {
      stopListening();
      set(isOpen, false);
      set(announceReviews);
      set(departure, { at: get(answerClockProvider).now(), changes: get(collectionChangeCounter) });
    };
  });
  open.onMount = (openSession) => openSession();

  const state = atom(
    (get) => {
      get(open);
      return get(current);
    },
    (get, set, change: SessionChange) => {
      set(current, withThinkingTime(change, get(answerClockProvider)));
      void set(loadAhead);
      const round = nextRound(get(current), get(clockProvider).now());
      if (round.length > 0) {
        set(current, beginRound(round));
        void set(refresh, round);
      } else if (isFinished(get(current))) {
        const mayHaveMore = !get(current).extended && isOutdated(get);
        set(announceReviews);
        if (mayHaveMore) void set(catchUp);
      }
    },
  );
  return { state, start, isRating: atom(false), reportReview };
}

/** A session for cards that are not in the collection. `shownAt` is the present time by `answerClockProvider`. */
export function deckPreviewSession(
  items: readonly DailyCardItem[],
  startIndex = 0,
  shownAt = 0,
): StudySession {
  const current = atom<DailyCardSessionState>({
    ...emptySession,
    shownAt,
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
    (get, set, change: SessionChange) => set(current, withThinkingTime(change, get(answerClockProvider))),
  );
  return {
    state,
    start: atom(null, async () => items.length),
    isRating: atom(false),
    reportReview: atom(null, () => {}),
  };
}

function failed(session: DailyCardSessionState, error: unknown): DailyCardSessionState {
  AppLogger.error("[Study] The cards of this session could not be loaded", error);
  return { ...session, error, isLoading: false };
}

/** Restarts the thinking time when another card is shown. */
function withThinkingTime(change: SessionChange, answerClock: Clock): SessionChange {
  return (before) => {
    const after = change(before);
    const isSameCard = currentItem(before)?.card.id === currentItem(after)?.card.id;
    return isSameCard ? after : { ...after, shownAt: answerClock.now() };
  };
}
