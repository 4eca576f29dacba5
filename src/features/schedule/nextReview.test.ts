import { expect, it } from "vitest";
import { deckConfig } from "../../core/db/DeckConfig";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { type CardId, defaultDeckConfigId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import type { Day } from "../../core/text/days";
import { loadCardItems } from "../cards/loadCardItems";
import { addTestCards } from "./addTestCards";
import { previewRatings } from "./nextReview";
import { Rating, ratings } from "./Rating";
import { reviewJobs, submitReview } from "./submitReview";

const now = new Date("2026-03-09T10:00:00").getTime();

async function loadItems(database: AppDatabase) {
  const cards = await database.runSelect<{ id: CardId }>("SELECT id FROM cards ORDER BY id");
  return loadCardItems(
    database,
    cards.map((card) => card.id),
  );
}

it("uses the interval that the button has shown", async () => {
  const database = await openTestCollection(reviewJobs);
  const learnt = { type: 2, queue: 2, ivl: 40, data: '{"s":40,"d":5}', reviews: ["2026-01-28T10:00:00"] };
  await addTestCards(database, [{}, {}, {}, {}, learnt, learnt, learnt, learnt]);
  for (const [index, item] of (await loadItems(database)).entries()) {
    const rating = ratings[index % 4]!;
    const shown = previewRatings(item, now)[rating].due;
    const { id: cardId } = item.card;
    await submitReview(database, { cardId, rating, answerMs: 0, options: item.options, now });
    const [stored] = await database.runSelect<{ due: number }>("SELECT due FROM cards WHERE id = ?", [
      cardId,
    ]);
    expect(stored?.due).toBe(shown / 1000);
  }
});

it("spreads cards that were learned together over several days", async () => {
  const database = await openTestCollection(reviewJobs);
  const learnt = { type: 2, queue: 2, ivl: 40, data: '{"s":40,"d":5}' };
  await addTestCards(database, Array(200).fill(learnt));
  const dues = (await loadItems(database)).map((item) => previewRatings(item, now)[3].due);
  const counts = new Map<number, number>();
  for (const due of dues) counts.set(due, (counts.get(due) ?? 0) + 1);
  expect(counts.size).toBeGreaterThan(10);
  expect(Math.max(...counts.values())).toBeLessThan(40);
});

it("uses the deck's study pace, and not the number beside it", async () => {
  const database = await openTestCollection(reviewJobs);
  await addTestCards(database, [{ type: 2, queue: 2, ivl: 40, data: '{"s":40,"d":5}' }]);
  const days = async (retention: "easy" | "solid") => {
    const options = deckConfig({ id: defaultDeckConfigId, retention, desiredRetention: 0.9 });
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("INSERT OR REPLACE INTO deck_config VALUES (1, 'Default', 0, 0, ?)", [
        new TextEncoder().encode(JSON.stringify(options)),
      ]),
    );
    const [item] = await loadItems(database);
    return (previewRatings(item!, now)[3].due - now) / 86_400_000;
  };
  expect(await days("easy")).toBeGreaterThan(1.5 * (await days("solid")));
});

it.each([
  { by: "its stored day", options: { examDay: "2026-03-29" as Day } },
  { by: "the date of older options", options: { mod: Date.parse("2026-03-04T10:00") / 1000 } },
])("schedules each card before an exam, by $by, and then lifts the limit", async ({ options }) => {
  const database = await openTestCollection(reviewJobs);
  await addTestCards(database, [{ type: 2, queue: 2, ivl: 40, data: '{"s":40,"d":5}' }]);
  const [item] = await loadItems(database);
  const exam = deckConfig({
    id: defaultDeckConfigId,
    scenario: "shortTermExam",
    revConfig: { perDay: 200, maxIvl: 25, minSpace: 1, bury: false },
    ...options,
  });
  const daysAfter = (day: string) =>
    previewRatings({ card: item!.card, options: exam }, Date.parse(`${day}T10:00`))[Rating.good].interval;
  expect(daysAfter("2026-03-09")).toBeLessThanOrEqual(19);
  expect(daysAfter("2026-03-27")).toBe(1);
  expect(daysAfter("2026-03-28")).toBeGreaterThan(40);
});
