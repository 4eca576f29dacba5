import type { CardId, DeckId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { storedSetting } from "../../core/state/storedSetting";
import { todayProvider } from "../../core/state/todayProvider";
import type { Day } from "../../core/text/days";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { appClockProvider } from "./AppClock";
import type { GuardedCard } from "./studyEnergyGuard";

/** What was studied and earned on one day. */
export interface DailyStudyTracker {
  readonly date: Day;
  readonly studiedCardIds: ReadonlySet<CardId>;
  readonly deckCounts: ReadonlyMap<DeckId, number>;
  readonly todayXp: number;
}

const keys = {
  date: "daily_study_tracker_date",
  cards: "daily_study_tracker_cards",
  deckCounts: "daily_study_tracker_deck_counts",
  todayXp: "daily_study_tracker_today_xp",
};

function loadTracker(store: PreferenceStore): DailyStudyTracker {
  const cards = readJson<unknown[]>(store.getString(keys.cards), []);
  const counts = readJson<Record<string, unknown>>(store.getString(keys.deckCounts), {});
  return {
    date: (store.getString(keys.date) ?? "") as Day,
    studiedCardIds: new Set(cards.map(Number).filter(Number.isInteger) as CardId[]),
    deckCounts: new Map(
      Object.entries(counts).flatMap(([deckId, count]) =>
        Number.isInteger(Number(deckId)) && typeof count === "number"
          ? [[Number(deckId) as DeckId, count]]
          : [],
      ),
    ),
    todayXp: store.getNumber(keys.todayXp) ?? 0,
  };
}

/** The date comes last: cut short before it, yesterday's date still stands there, and the numbers do not count. */
function saveTracker(store: PreferenceStore, tracker: DailyStudyTracker) {
  store.set(keys.todayXp, tracker.todayXp);
  store.set(keys.cards, JSON.stringify([...tracker.studiedCardIds].map(String)));
  store.set(keys.deckCounts, JSON.stringify(Object.fromEntries(tracker.deckCounts)));
  store.set(keys.date, tracker.date);
}

function readJson<Value extends object>(json: string | undefined, fallback: Value): Value {
  try {
    const value: unknown = JSON.parse(json ?? "null");
    return Array.isArray(value) === Array.isArray(fallback) && value instanceof Object
      ? (value as Value)
      : fallback;
  } catch {
    return fallback;
  }
}

const stored = storedSetting({ read: loadTracker, write: saveTracker });

function trackerOn(today: Day, tracker: DailyStudyTracker): DailyStudyTracker {
  if (tracker.date === today) return tracker;
  return { date: today, studiedCardIds: new Set(), deckCounts: new Map(), todayXp: 0 };
}

/** In `deckCounts`: the cards of all decks that the day's limits hold for. */
export const allDecksId = 0 as DeckId;

/** Empty again from midnight on. */
export const DailyStudyTrackerNotifier = atom((get) => {
  get(todayProvider);
  return trackerOn(get(appClockProvider).today(), get(stored));
});

/** For whoever decides something: the day may have turned since a screen last looked. */
export const presentTracker = atom(null, (get) => trackerOn(get(appClockProvider).today(), get(stored)));

/** Counts a card once a day; the result says whether this was the first time. */
export const recordCardStudied = atom(
  null,
  (_get, set, { cardId, deckId, isLimited }: GuardedCard): boolean => {
    const tracker = set(presentTracker);
    if (tracker.studiedCardIds.has(cardId)) return false;
    const deckCounts = new Map(tracker.deckCounts);
    const counted = isLimited ? [allDecksId, ...(deckId === undefined ? [] : [deckId])] : [];
    for (const id of counted) deckCounts.set(id, (deckCounts.get(id) ?? 0) + 1);
    set(stored, { ...tracker, studiedCardIds: new Set(tracker.studiedCardIds).add(cardId), deckCounts });
    return true;
  },
);

/** The result is what the daily cap leaves of the expected experience. */
export const addTodayXp = atom(
  null,
  (_get, set, { expected, cap }: { expected: number; cap: number }): number => {
    const tracker = set(presentTracker);
    const gained = Math.max(0, Math.min(expected, cap - tracker.todayXp));
    if (gained > 0) set(stored, { ...tracker, todayXp: tracker.todayXp + gained });
    return gained;
  },
);
