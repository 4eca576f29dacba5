import { expect, it } from "vitest";
import type { CardId, DeckId } from "../../core/db/ids";
import { createContainer } from "../../core/state/createContainer";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { fixedClock } from "../../platform/Clock";
import { memoryPreferenceStore, type PreferenceStore } from "../../platform/PreferenceStore";
import { addTodayXp, allDecksId, DailyStudyTrackerNotifier, recordCardStudied } from "./DailyStudyTracker";

const [card, deck] = [12 as CardId, 7 as DeckId];

function openApp(store: PreferenceStore, now: string) {
  return createContainer([preferenceStoreProvider.provide(store), clockProvider.provide(fixedClock(now))]);
}

it("counts a card once a day and caps its experience, also after a restart; the next day begins anew", () => {
  const store = memoryPreferenceStore();
  const app = openApp(store, "2026-03-09T23:59:00");
  expect(app.set(recordCardStudied, { cardId: card, deckId: deck, isLimited: true })).toBe(true);
  expect(app.set(addTodayXp, { expected: 5, cap: 7 })).toBe(5);

  const restarted = openApp(store, "2026-03-09T23:59:30");
  expect(restarted.set(recordCardStudied, { cardId: card, deckId: deck, isLimited: true })).toBe(false);
  expect(restarted.set(addTodayXp, { expected: 5, cap: 7 })).toBe(2);
  expect(restarted.set(addTodayXp, { expected: 5, cap: 7 })).toBe(0);
  expect(restarted.get(DailyStudyTrackerNotifier).deckCounts).toEqual(
    new Map([
      [allDecksId, 1],
      [deck, 1],
    ]),
  );

  const tomorrow = openApp(store, "2026-03-10T00:00:00");
  expect(tomorrow.get(DailyStudyTrackerNotifier)).toMatchObject({ todayXp: 0, studiedCardIds: new Set() });
  expect(tomorrow.set(recordCardStudied, { cardId: card, isLimited: true })).toBe(true);
});

it("keeps what can be read of damaged entries", () => {
  const store = memoryPreferenceStore({
    daily_study_tracker_date: "2026-03-09",
    daily_study_tracker_cards: '["12","x","15"]',
    daily_study_tracker_deck_counts: '{"7":3,"x":1,"8":"2"}',
  });
  const { studiedCardIds, deckCounts } = openApp(store, "2026-03-09T10:00:00").get(DailyStudyTrackerNotifier);
  expect([...studiedCardIds, ...deckCounts.keys()]).toEqual([12, 15, 7]);
  store.set("daily_study_tracker_deck_counts", "[1");
  expect(openApp(store, "2026-03-09T10:00:00").get(DailyStudyTrackerNotifier).deckCounts.size).toBe(0);
});
