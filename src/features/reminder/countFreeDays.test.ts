import { expect, it } from "vitest";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { maxFreeDays } from "../../core/net/contract/reminders";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import { addTestCards, type TestCard } from "../schedule/addTestCards";
import { deckDueJobs } from "../schedule/deckDue";
import { studyLimitsFromPreferences } from "../schedule/StudyLimits";
import { countFreeDays } from "./countFreeDays";

const now = Date.parse("2026-03-09T22:00");
const review = (day: string): TestCard => ({ type: 2, queue: 2, due: Date.parse(`${day}T03:00`) / 1000 });
const metToday = { ...review("2026-03-20"), reviews: [{ at: "2026-03-09T09:00", type: 0 }] };

it.each<[string, TestCard[], number]>([
  ["a card is due", [review("2026-03-09")], 0],
  // Three in the morning still belongs to the previous study day.
  ["the next one is due on the eleventh", [review("2026-03-12"), review("2026-03-14")], 2],
  ["one of today's new cards is left", [...Array(19).fill(metToday), {}], 0],
  ["the day's new cards are done, and there are more", [...Array(20).fill(metToday), {}], 1],
  ["a new card waits for another of its note", [{ queue: -2, mod: now / 1000 }, review("2026-03-14")], 1],
  ["all are suspended", [{ queue: -1 }], maxFreeDays],
])("counts the days without cards if %s", async (_, cards, expected) => {
  const database = await openTestCollection(deckDueJobs);
  await addTestCards(database, cards);
  const limits = studyLimitsFromPreferences(memoryPreferenceStore());
  expect(await countFreeDays(database, { limits, now })).toBe(expected);
});
