import { expect, it } from "vitest";
import type { CardId } from "../../core/db/ids";
import { createContainer } from "../../core/state/createContainer";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { fixedClock } from "../../platform/Clock";
import { memoryPreferenceStore, type PreferenceStore } from "../../platform/PreferenceStore";
import { addTodayXp, DailyStudyTrackerNotifier, recordCardStudied } from "./DailyStudyTracker";

const card = 12 as CardId;

function openApp(store: PreferenceStore, now: string) {
  return createContainer([preferenceStoreProvider.provide(store), clockProvider.provide(fixedClock(now))]);
}

it("counts a card once a day and caps the experience, also after a restart, and resets the next day", () => {
  const store = memoryPreferenceStore();
  const app = openApp(store, "2026-03-09T23:59:00");
  expect(app.set(recordCardStudied, card)).toBe(true);
  expect(app.set(addTodayXp, { expected: 5, cap: 7 })).toBe(5);

  const restarted = openApp(store, "2026-03-09T23:59:30");
  expect(restarted.set(recordCardStudied, card)).toBe(false);
  expect(restarted.set(addTodayXp, { expected: 5, cap: 7 })).toBe(2);
  expect(restarted.set(addTodayXp, { expected: 5, cap: 7 })).toBe(0);

  const tomorrow = openApp(store, "2026-03-10T00:00:00");
  expect(tomorrow.get(DailyStudyTrackerNotifier)).toMatchObject({ todayXp: 0, studiedCardIds: new Set() });
  expect(tomorrow.set(recordCardStudied, card)).toBe(true);
});

it("starts empty if the stored day is damaged", () => {
  const store = memoryPreferenceStore({ daily_study_tracker: '{"date": "2026-03-09", "accounts": {' });
  expect(openApp(store, "2026-03-09T10:00:00").set(recordCardStudied, card)).toBe(true);
});
