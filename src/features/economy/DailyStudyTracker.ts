import type { CardId } from "../../core/db/ids";
import { accountUid } from "../../core/net/accountUid";
import { studyXpWithin } from "../../core/net/contract/EconomyPools";
import { atom, type Getter } from "../../core/state/atom";
import { readJson, writeJson } from "../../core/state/storedJson";
import { storedSetting } from "../../core/state/storedSetting";
import type { Day } from "../../core/text/days";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import { economyDay } from "./economyDay";

/** What an account, or a guest, has studied and earned on this phone today. */
export interface DailyStudyTracker {
  readonly studiedCardIds: ReadonlySet<CardId>;
  readonly todayXp: number;
  /** Whether the day's reward was granted. */
  readonly isCheckedIn: boolean;
}

const emptyTracker: DailyStudyTracker = {
  studiedCardIds: new Set(),
  todayXp: 0,
  isCheckedIn: false,
};

/** By account, since several people may study on one phone. */
interface TrackedDay {
  readonly date: Day;
  readonly accounts: ReadonlyMap<number, DailyStudyTracker>;
}

interface StoredDay {
  readonly date: Day;
  readonly accounts: Record<string, Omit<DailyStudyTracker, "studiedCardIds"> & { readonly cards: CardId[] }>;
}

const key = "daily_study_tracker";

function load(store: PreferenceStore): TrackedDay {
  const { date, accounts } = readJson<StoredDay>(store, key) ?? { date: "" as Day, accounts: {} };
  return {
    date,
    accounts: new Map(
      Object.entries(accounts).map(([uid, { cards, ...tracker }]) => [
        Number(uid),
        { ...tracker, studiedCardIds: new Set(cards) },
      ]),
    ),
  };
}

function save(store: PreferenceStore, { date, accounts }: TrackedDay) {
  const trackers = [...accounts].map(([uid, { studiedCardIds, ...tracker }]) => [
    uid,
    { ...tracker, cards: [...studiedCardIds] },
  ]);
  writeJson(store, key, { date, accounts: Object.fromEntries(trackers) });
}

const storedDay = storedSetting({ read: load, write: save });

function dayOn(today: Day, lastDay: TrackedDay): TrackedDay {
  return lastDay.date === today ? lastDay : { date: today, accounts: new Map() };
}

/** For decisions: computed with each call, since the value of an atom may still be from yesterday. */
const presentDay = (get: Getter) => dayOn(economyDay(get), get(storedDay));

export const presentTracker = (get: Getter) => presentDay(get).accounts.get(get(accountUid)) ?? emptyTracker;

/** Resets at midnight. */
export const DailyStudyTrackerNotifier = atom(presentTracker);

/** Cards that were studied on this phone today, with any account. */
export const cardsOfEverybodyToday = (get: Getter): ReadonlySet<CardId> =>
  new Set([...presentDay(get).accounts.values()].flatMap(({ studiedCardIds }) => [...studiedCardIds]));

const change = atom(null, (get, set, changes: Partial<DailyStudyTracker>) => {
  const { date, accounts } = presentDay(get);
  const tracker = { ...presentTracker(get), ...changes };
  set(storedDay, { date, accounts: new Map(accounts).set(get(accountUid), tracker) });
});

/** Counts a card once a day. Returns whether this was the first time. */
export const recordCardStudied = atom(null, (get, set, cardId: CardId): boolean => {
  const { studiedCardIds } = presentTracker(get);
  if (studiedCardIds.has(cardId)) return false;
  set(change, { studiedCardIds: new Set(studiedCardIds).add(cardId) });
  return true;
});

/** Returns how much experience was added. The daily cap may reduce it. */
export const addTodayXp = atom(
  null,
  (get, set, { expected, cap }: { expected: number; cap: number }): number => {
    const { todayXp } = presentTracker(get);
    const gained = studyXpWithin(() => cap, { xp: expected, before: todayXp });
    if (gained > 0) set(change, { todayXp: todayXp + gained });
    return gained;
  },
);

/** Returns false if the day's reward was granted before. */
export const recordCheckIn = atom(null, (get, set): boolean => {
  if (presentTracker(get).isCheckedIn) return false;
  set(change, { isCheckedIn: true });
  return true;
});

/** Moves what a guest has studied and earned today to the account that signs in, and to no later one. */
export const mergeGuestDay = atom(null, (get, set): void => {
  const { date, accounts } = presentDay(get);
  const guest = accounts.get(0);
  if (!guest) return;
  const own = presentTracker(get);
  const others = [...accounts].filter(([uid]) => uid !== 0);
  const merged: DailyStudyTracker = {
    studiedCardIds: new Set([...own.studiedCardIds, ...guest.studiedCardIds]),
    todayXp: own.todayXp + guest.todayXp,
    isCheckedIn: own.isCheckedIn || guest.isCheckedIn,
  };
  set(storedDay, { date, accounts: new Map(others).set(get(accountUid), merged) });
});
