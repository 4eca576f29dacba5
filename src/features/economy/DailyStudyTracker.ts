import type { CardId } from "../../core/db/ids";
import { atom } from "../../core/state/atom";
import { storedSetting } from "../../core/state/storedSetting";
import { todayProvider } from "../../core/state/todayProvider";
import type { Day } from "../../core/text/days";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { appClockProvider } from "./AppClock";

/** What was studied and earned on one day. */
export interface DailyStudyTracker {
  readonly date: Day;
  readonly studiedCardIds: ReadonlySet<CardId>;
  readonly todayXp: number;
  /** How often the phone itself has doubled the day's reward. */
  readonly doublings: number;
}

const keys = {
  date: "daily_study_tracker_date",
  cards: "daily_study_tracker_cards",
  todayXp: "daily_study_tracker_today_xp",
  doublings: "daily_study_tracker_doublings",
};

function loadTracker(store: PreferenceStore): DailyStudyTracker {
  return {
    date: (store.getString(keys.date) ?? "") as Day,
    studiedCardIds: new Set(
      readList(store.getString(keys.cards)).map(Number).filter(Number.isInteger) as CardId[],
    ),
    todayXp: store.getNumber(keys.todayXp) ?? 0,
    doublings: store.getNumber(keys.doublings) ?? 0,
  };
}

/** The date comes last: cut short before it, yesterday's date still stands there, and the numbers do not count. */
function saveTracker(store: PreferenceStore, tracker: DailyStudyTracker) {
  store.set(keys.todayXp, tracker.todayXp);
  store.set(keys.doublings, tracker.doublings);
  store.set(keys.cards, JSON.stringify([...tracker.studiedCardIds].map(String)));
  store.set(keys.date, tracker.date);
}

function readList(json: string | undefined): unknown[] {
  try {
    const value: unknown = JSON.parse(json ?? "[]");
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}

const stored = storedSetting({ read: loadTracker, write: saveTracker });

function trackerOn(today: Day, tracker: DailyStudyTracker): DailyStudyTracker {
  if (tracker.date === today) return tracker;
  return { date: today, studiedCardIds: new Set(), todayXp: 0, doublings: 0 };
}

/** Empty again from midnight on. */
export const DailyStudyTrackerNotifier = atom((get) => {
  get(todayProvider);
  return trackerOn(get(appClockProvider).today(), get(stored));
});

/** For whoever decides something: the day may have turned since a screen last looked. */
export const presentTracker = atom(null, (get) => trackerOn(get(appClockProvider).today(), get(stored)));

/** Counts a card once a day; the result says whether this was the first time. */
export const recordCardStudied = atom(null, (_get, set, cardId: CardId): boolean => {
  const tracker = set(presentTracker);
  if (tracker.studiedCardIds.has(cardId)) return false;
  set(stored, { ...tracker, studiedCardIds: new Set(tracker.studiedCardIds).add(cardId) });
  return true;
});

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

/** Counts one more doubling of the day's reward; false where there were as many as a day has. */
export const countDoubling = atom(null, (_get, set, most: number): boolean => {
  const tracker = set(presentTracker);
  if (tracker.doublings >= most) return false;
  set(stored, { ...tracker, doublings: tracker.doublings + 1 });
  return true;
});
