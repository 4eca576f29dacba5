import { beforeEach, describe, expect, it, vi } from "vitest";
import type { AnkiCard } from "../../core/db/AnkiCard";
import { type DeckConfig, deckConfig } from "../../core/db/DeckConfig";
import type { AppDatabase } from "../../core/db/engine/AppDatabase";
import { type CardId, type DeckId, defaultDeckConfigId, type NoteId } from "../../core/db/ids";
import { openTestCollection } from "../../core/db/setup/openTestCollection";
import { addTestCards, type TestCard } from "./addTestCards";
import { Rating } from "./Rating";
import { unburySiblings } from "./siblings";
import { reviewJobs, submitReview } from "./submitReview";

const now = new Date("2026-03-09T10:00:00").getTime();
const seconds = now / 1000;
const options = deckConfig({ id: defaultDeckConfigId });
let database: AppDatabase;

const readCard = async (id: CardId) =>
  (await database.runSelect<AnkiCard>("SELECT * FROM cards WHERE id = ?", [id]))[0]!;
const readLog = () => database.runSelect<Record<string, number>>("SELECT * FROM revlog ORDER BY id");

async function rate(card: TestCard, rating: Rating) {
  const [cardId] = (await addTestCards(database, [card])) as [CardId];
  const outcome = await submitReview(database, { cardId, rating, answerMs: 3200, options, now });
  expect(outcome.ok).toBe(true);
  return { card: await readCard(cardId), log: (await readLog()).at(-1)! };
}

beforeEach(async () => {
  database = await openTestCollection(reviewJobs);
});

it("moves a new card to its second learning step after a good answer", async () => {
  const { card, log } = await rate({ factor: 0 }, Rating.good);
  expect(card).toMatchObject({ type: 1, queue: 1, due: seconds + 600, ivl: 0, reps: 1, lapses: 0, usn: -1 });
  expect(JSON.parse(card.data)).toMatchObject({ s: 3.2602, step: 1 });
  expect(log).toEqual({
    ...{
      id: now,
      cid: card.id,
      usn: -1,
      ease: 3,
      ivl: -600,
      last_ivl: 0,
      factor: 3260,
      time: 3200,
      type: 0,
      is_extra: 0,
    },
  });
});

it("counts a lapse for a forgotten card, which is due again in ten minutes", async () => {
  const review = {
    type: 2,
    queue: 2,
    ivl: 10,
    lapses: 2,
    data: '{"s":10,"d":5}',
    reviews: ["2026-02-27T10:00:00"],
  };
  const { card, log } = await rate(review, Rating.again);
  expect(card).toMatchObject({ type: 3, queue: 3, due: seconds + 600, lapses: 3 });
  expect(log).toMatchObject({ ease: 1, ivl: -600, last_ivl: 10, type: 1 });
});

it.each([
  ["new", 0, 0],
  ["in its learning steps", 1, 0],
  ["in review", 2, 1],
  ["in relearning", 3, 2],
])("logs the type that the card had before: %s", async (_, type, logged) => {
  const { log } = await rate({ type, queue: type, ivl: 3, data: '{"s":3,"d":5}' }, Rating.good);
  expect(log.type).toBe(logged);
});

it("changes only the columns for studying", async () => {
  const filtered = { did: 5 as DeckId, odid: 7 as DeckId, odue: 1234, left: 2, flags: 3, factor: 2300 };
  const { card } = await rate({ ...filtered, type: 2, queue: 2, ivl: 10, data: '{"pos":4}' }, Rating.good);
  expect(card).toMatchObject(filtered);
  expect(JSON.parse(card.data)).toMatchObject({ pos: 4 });
});

describe("a card from another program", () => {
  it.each([
    ["with a memory state", { data: '{"s":10,"d":5}' }, 33],
    ["with only an interval and an ease", { data: "" }, 25],
  ])("%s keeps its progress without a review log", async (_, imported, days) => {
    const { card, log } = await rate({ type: 2, queue: 2, due: 19_000, ivl: 10, ...imported }, Rating.good);
    expect(Math.abs(card.ivl - days)).toBeLessThanOrEqual(6);
    expect(log.ivl).toBe(card.ivl);
    expect(card.due).toBe(seconds + card.ivl * 86_400);
  });

  it("counts as last reviewed a day ago if it has a memory state but no interval", async () => {
    const { card } = await rate({ type: 2, queue: 2, ivl: 0, data: '{"s":10,"d":5}' }, Rating.good);
    // After a review on the same day, the stability would not have grown.
    expect(JSON.parse(card.data).s).toBeCloseTo(12.9, 0);
  });

  it("counts as last reviewed when its interval began, even if it is long overdue", async () => {
    const stabilityAfter = async (due: number) => {
      const { card } = await rate({ type: 2, queue: 2, due, ivl: 10, data: '{"s":10,"d":5}' }, Rating.good);
      return JSON.parse(card.data).s;
    };
    const onItsDay = await stabilityAfter(seconds);
    expect(await stabilityAfter(seconds - 30 * 86_400)).toBeGreaterThan(1.5 * onItsDay);
    expect(await stabilityAfter(seconds + 9 * 86_400)).toBeLessThan(0.7 * onItsDay);
  });

  it("starts like a new one if it has no interval either", async () => {
    const { card } = await rate({ type: 2, queue: 2, due: 19_000, ivl: 0, factor: 0 }, Rating.hard);
    expect(JSON.parse(card.data).s).toBe(1.1771);
    expect(card.due).toBe(seconds + 86_400);
  });
});

describe("the deck's options", () => {
  const rateWith = (change: Partial<DeckConfig>, cardId = 1 as CardId, rating: Rating = Rating.good) =>
    submitReview(database, { cardId, rating, answerMs: 1, options: { ...options, ...change }, now });
  const dueDays = async (id: number) => Math.round(((await readCard(id as CardId)).due - seconds) / 86_400);

  it("set a minimum interval after the last learning step, and after relearning", async () => {
    await addTestCards(database, [
      { type: 1, queue: 1, data: '{"s":1,"d":5,"step":1}' },
      { type: 3, queue: 3, data: '{"s":1,"d":5,"step":0}' },
    ]);
    await rateWith({ newConfig: { ...options.newConfig, ints: [5, 4, 7] } }, 1 as CardId);
    await rateWith({ lapseConfig: { ...options.lapseConfig, minInt: 6 } }, 2 as CardId);
    expect([await dueDays(1), await dueDays(2)]).toEqual([5, 6]);
  });

  it("bury the other cards of a note until another day", async () => {
    const nid = 1 as NoteId;
    const today = { type: 2, queue: 2, due: seconds - 60 };
    await addTestCards(database, [{}, { due: 7 }, today, {}]);
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE cards SET nid = ? WHERE id < 4", [nid]),
    );
    const outcome = await rateWith({ newConfig: { ...options.newConfig, bury: true } });
    expect(outcome).toMatchObject({ value: { buried: [2, 3] } });
    const tomorrow = new Date("2026-03-10T04:00:00").getTime();
    expect(await readCard(3 as CardId)).toMatchObject({ queue: 2, due: tomorrow / 1000 });
    const queues = async () =>
      (await database.runSelect("SELECT queue FROM cards ORDER BY id")).map(
        (row) => Object.values(row as object)[0],
      );
    expect(await queues()).toEqual([1, -2, 2, 0]);
    await unburySiblings(database, tomorrow - 1);
    expect(await queues()).toEqual([1, -2, 2, 0]);
    await unburySiblings(database, tomorrow);
    expect(await readCard(2 as CardId)).toMatchObject({ queue: 0, due: 7 });
  });

  it("bury a due review only once, until it was answered itself", async () => {
    const card = { type: 2, queue: 2, due: seconds, ivl: 1, data: '{"s":1,"d":5}' };
    await addTestCards(database, [card, card]);
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE cards SET nid = 1"),
    );
    const spaced = { ...options, revConfig: { ...options.revConfig, minSpace: 3 } };
    const answer = async (cardId: number, day: number) => {
      const at = now + day * 86_400_000;
      const review = { rating: Rating.again, answerMs: 1, options: spaced, now: at };
      const outcome = await submitReview(database, { cardId: cardId as CardId, ...review });
      return outcome.ok && outcome.value.buried;
    };
    expect(await answer(1, 0)).toEqual([2]);
    const { due } = await readCard(2 as CardId);
    expect(due).toBe(new Date("2026-03-12T04:00:00").getTime() / 1000);
    expect([await answer(1, 1), await answer(1, 2), await answer(1, 3)]).toEqual([[], [], []]);
    expect((await readCard(2 as CardId)).due).toBe(due);
    await answer(2, 3);
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE cards SET queue = 2 WHERE id = 2"),
    );
    expect(await answer(1, 4)).toEqual([2]);
  });

  it("do not count wrong answers in the first steps as lapses, or new cards would become leeches", async () => {
    await addTestCards(database, [{}]);
    const lapseConfig = { ...options.lapseConfig, leechFails: 2, leechAction: 1 };
    for (let count = 0; count < 8; count += 1) await rateWith({ lapseConfig }, 1 as CardId, Rating.again);
    expect(await readCard(1 as CardId)).toMatchObject({ queue: 1, lapses: 0 });
  });

  it.each([
    [7, 0, "tagged", " leech ", 3],
    [7, 1, "suspended", " leech ", -1],
    [8, 1, undefined, "", 3],
    [11, 0, "tagged", " leech ", 3],
  ])(
    "treat a card with %i lapses that is forgotten again: action %i, %s",
    async (lapses, leechAction, leech, tags, queue) => {
      await addTestCards(database, [{ type: 2, queue: 2, ivl: 3, data: '{"s":3,"d":5}', lapses }]);
      const lapseConfig = { ...options.lapseConfig, leechAction };
      expect(await rateWith({ lapseConfig }, 1 as CardId, Rating.again)).toMatchObject({
        ok: true,
        value: { leech },
      });
      expect(await database.runSelect("SELECT tags, queue FROM notes JOIN cards ON nid = notes.id")).toEqual([
        { tags, queue },
      ]);
    },
  );
});

it("gives reviews of the same moment different ids", async () => {
  const cards = await addTestCards(database, [{}, {}, {}]);
  await Promise.all(
    cards.map((cardId) => submitReview(database, { cardId, rating: Rating.good, answerMs: 1, options, now })),
  );
  expect((await readLog()).map((row) => [row.id, row.cid])).toEqual([
    [now, 1],
    [now + 1, 2],
    [now + 2, 3],
  ]);
});

it("counts a review after the clock was set back as one on the same day", async () => {
  const early = { type: 2, queue: 2, ivl: 10, data: '{"s":10,"d":5}', reviews: ["2026-03-12T10:00:00"] };
  const { card } = await rate(early, Rating.good);
  expect(JSON.parse(card.data).s).toBeCloseTo(10, 0);
  expect(card.due).toBeGreaterThan(seconds);
});

it("changes neither card nor log if one of them cannot be written", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const [cardId] = (await addTestCards(database, [{}])) as [CardId];
  await database.runInDatabaseTransaction((transaction) =>
    transaction.runStatement(
      "CREATE TRIGGER full BEFORE INSERT ON revlog BEGIN SELECT RAISE(ABORT, 'full'); END",
    ),
  );
  const before = await readCard(cardId);
  const answer = { rating: Rating.good, answerMs: 1, options, now };
  expect((await submitReview(database, { cardId, ...answer })).ok).toBe(false);
  expect(await readCard(cardId)).toEqual(before);
});

it("refuses a rating for a deleted card", async () => {
  const answer = { cardId: 99 as CardId, rating: Rating.good, answerMs: 1, options, now };
  expect(await submitReview(database, answer)).toMatchObject({
    ok: false,
    error: { zh: "这张卡片已不存在" },
  });
  expect(await database.runSelect("SELECT id FROM cards")).toEqual([]);
  expect(await readLog()).toEqual([]);
});
