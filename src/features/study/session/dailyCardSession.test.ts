import { beforeEach, describe, expect, it, vi } from "vitest";
import { collectionChangeCounter, provideDatabase } from "../../../core/db/appDatabaseProvider";
import { deckConfig } from "../../../core/db/DeckConfig";
import { DeckRepository } from "../../../core/db/DeckRepository";
import type { AppDatabase } from "../../../core/db/engine/AppDatabase";
import { type CardId, defaultDeckConfigId, defaultDeckId } from "../../../core/db/ids";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { type Container, createContainer } from "../../../core/state/createContainer";
import { clockProvider, preferenceStoreProvider } from "../../../core/state/services";
import { AppToast } from "../../../core/ui/AppToast";
import { fixedClock } from "../../../platform/Clock";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { type StudyEnergyGuard, studyEnergyGuardProvider } from "../../economy/studyEnergyGuardProvider";
import { addTestCards, type TestCard } from "../../schedule/addTestCards";
import { Rating } from "../../schedule/Rating";
import { reviewJobs } from "../../schedule/submitReview";
import { answerClockProvider } from "./answerClockProvider";
import { AnswerFeedbackCoordinator, answerFeedbackProvider } from "./answerFeedbackProvider";
import {
  cardCount,
  currentItem,
  type DailyCardSessionState,
  finishReasonOf,
  isFinished,
  nextCard,
  previousCard,
  showingAt,
} from "./DailyCardSessionState";
import { dailyCardSession, deckPreviewSession, type StudySession } from "./dailyCardSession";
import { type AnswerFeedbackSource, rateCard } from "./rateCard";
import { sessionJobs } from "./readTodaysCards";

// Daylight saving time starts there on 29 March 2026.
process.env.TZ = "Europe/Berlin";

const clock = fixedClock(0);
const answerClock = fixedClock(0);
const energy = {
  checkBeforeStudy: vi.fn<StudyEnergyGuard["checkBeforeStudy"]>(async () => true),
  awardAnswerXp: vi.fn(() => 3),
};
const sounds = { play: vi.fn() };
const haptics = { selectionClick: vi.fn(), lightImpact: vi.fn(), heavyImpact: vi.fn() };

let database: AppDatabase;
let app: Container;

beforeEach(async () => {
  vi.restoreAllMocks();
  vi.clearAllMocks();
  vi.spyOn(console, "debug").mockImplementation(() => {});
  clock.set("2026-03-09T10:00:00");
  database = await openTestCollection({ ...reviewJobs, ...sessionJobs });
  app = createContainer([
    provideDatabase(database),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    clockProvider.provide(clock),
    answerClockProvider.provide(answerClock),
    answerFeedbackProvider.provide(new AnswerFeedbackCoordinator(haptics, sounds)),
    studyEnergyGuardProvider.provide(energy satisfies StudyEnergyGuard),
  ]);
});

const stateOf = (session: StudySession) => app.get(session.state);
const until = (session: StudySession, holds: (state: DailyCardSessionState) => boolean) =>
  vi.waitFor(() => expect(holds(stateOf(session))).toBe(true));

/** Opens a session in the same way as a study page. */
async function study(cards: readonly TestCard[] = []) {
  if (cards.length > 0) await addTestCards(database, cards);
  const session = dailyCardSession();
  const close = app.sub(session.state, () => {});
  await until(session, (state) => !state.isLoading);
  return { session, close };
}
/** By default `easy`, which completes a new card at once. */
const rate = (session: StudySession, rating: Rating = Rating.easy, source: AnswerFeedbackSource = "swipe") =>
  app.set(rateCard, session, { rating, source });
const shownId = (session: StudySession) => currentItem(stateOf(session))?.card.id;
const readLog = () =>
  database.runSelect<{ cid: CardId; ease: number; time: number }>(
    "SELECT cid, ease, time FROM revlog ORDER BY id",
  );

describe("a session", () => {
  it("is not finished before its cards have been loaded and rated", async () => {
    await addTestCards(database, [{}]);
    const session = dailyCardSession();
    app.sub(session.state, () => {});
    expect(isFinished(stateOf(session))).toBe(false);
    await until(session, (state) => !state.isLoading);
    expect(isFinished(stateOf(session))).toBe(false);
    await rate(session);
    app.set(session.state, nextCard);
    expect(isFinished(stateOf(session))).toBe(true);
    app.set(session.state, nextCard);
    app.set(session.state, previousCard);
    expect(shownId(session)).toBe(1);
  });

  it("repeats new and forgotten cards until they are learnt, and then ends once", async () => {
    const { session } = await study([{}, {}, { type: 2, queue: 2, ivl: 9, data: '{"s":9,"d":5}' }]);
    const changes = app.get(collectionChangeCounter);
    const seen: unknown[] = [];
    // The review is forgotten, one new card is easy, and the other needs two steps.
    for (const rating of [Rating.again, Rating.easy, Rating.good, Rating.good, Rating.good]) {
      await until(session, (state) => currentItem(state) !== undefined);
      seen.push(shownId(session));
      await rate(session, rating);
      app.set(session.state, nextCard);
    }
    expect(seen).toEqual([3, 1, 2, 3, 2]);
    expect(isFinished(stateOf(session))).toBe(true);
    expect(app.get(collectionChangeCounter)).toBe(changes + 1);
    expect(await database.runSelect("SELECT count(*) AS count FROM cards WHERE queue = 2")).toEqual([
      { count: 3 },
    ]);
  });

  it("ends if the next learning step of a card is too far away", async () => {
    const config = deckConfig({ id: defaultDeckConfigId });
    const options = { ...config, newConfig: { ...config.newConfig, delays: [30] } };
    await database.runInDatabaseTransaction((transaction) =>
      DeckRepository.saveDeckOptions(transaction, { id: defaultDeckId, options, now: clock.now() }),
    );
    const { session } = await study([{}]);
    await rate(session, Rating.again);
    app.set(session.state, nextCard);
    expect(isFinished(stateOf(session))).toBe(true);
  });

  it("repeats skipped cards before it ends, unless they have been rated since", async () => {
    const { session } = await study([{}, {}, {}, {}]);
    const seen: unknown[] = [];
    for (const step of ["skip", "rate", "skip", "skip", "rate", "skip", "rate", "rate"]) {
      seen.push(shownId(session));
      if (step === "rate") await rate(session);
      app.set(session.state, nextCard);
    }
    expect(seen).toEqual([1, 2, 3, 4, 1, 3, 4, 3]);
    expect(isFinished(stateOf(session))).toBe(true);
    expect((await readLog()).map((row) => row.cid)).toEqual([2, 1, 4, 3]);
  });

  it("keeps the current card when a skipped card is buried", async () => {
    const config = deckConfig({ id: defaultDeckConfigId });
    const options = { ...config, newConfig: { ...config.newConfig, bury: true } };
    await database.runInDatabaseTransaction((transaction) =>
      DeckRepository.saveDeckOptions(transaction, { id: defaultDeckId, options, now: clock.now() }),
    );
    await addTestCards(database, [{ type: 2, queue: 2 }, {}, {}]);
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE cards SET nid = 1 WHERE id = 2"),
    );
    const { session } = await study();
    app.set(session.state, nextCard);
    await rate(session);
    expect([stateOf(session).currentIndex, shownId(session)]).toEqual([1, 2]);
    app.set(session.state, nextCard);
    await rate(session);
    app.set(session.state, nextCard);
    expect(isFinished(stateOf(session))).toBe(true);
  });

  it("uses deck options that were changed on another page, and does not count the time spent there", async () => {
    const learnt = { type: 2, queue: 2, ivl: 40, data: '{"s":40,"d":5}', reviews: ["2026-01-28T10:00:00"] };
    const { session, close } = await study([learnt, learnt]);
    answerClock.set(2000);
    close();
    const options = deckConfig({ id: defaultDeckConfigId, retention: "solid" });
    await database.runInDatabaseTransaction((transaction) =>
      DeckRepository.saveDeckOptions(transaction, { id: defaultDeckId, options, now: clock.now() }),
    );
    answerClock.set(60_000);
    app.sub(session.state, () => {});
    await until(session, (state) => currentItem(state)?.options.retention === "solid");
    answerClock.set(61_000);
    await rate(session);
    expect((await readLog()).at(-1)).toMatchObject({ cid: 1, time: 3000 });
  });

  it("reports that loading has failed, and works after a retry", async () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    const reading = vi.spyOn(database, "runJob").mockRejectedValue(new Error("damaged"));
    const { session } = await study();
    expect(stateOf(session).error).toEqual(new Error("damaged"));
    expect(isFinished(stateOf(session))).toBe(false);
    reading.mockRestore();
    await addTestCards(database, [{}]);
    expect(await app.set(session.start)).toBe(1);
    expect(stateOf(session).error).toBeUndefined();
  });

  it("shows the first card before all others are loaded, and loses none of them", async () => {
    let resume = () => {};
    const others = new Promise<void>((resolve) => {
      resume = resolve;
    });
    const read = database.runSelect.bind(database);
    vi.spyOn(database, "runSelect").mockImplementation(async (sql, params) => {
      if (String(params?.[0]).startsWith("[130,")) await others;
      return read(sql, params);
    });
    const cards = Array.from({ length: 150 }, (_, index) => ({ queue: 2, due: 1000 - index }));
    const { session } = await study(cards);
    expect(cardCount(stateOf(session))).toBe(150);
    for (let count = 0; count < 25; count += 1) app.set(session.state, nextCard);
    expect(shownId(session)).toBe(131);
    resume();
    for (let count = 20; count < 150; count += 1) {
      await until(session, (state) => state.queue.length > count);
      expect(stateOf(session).queue.length - count).toBeLessThanOrEqual(51);
      app.set(session.state, nextCard);
    }
    const ids = stateOf(session).queue.map((item) => item.card.id);
    expect(ids).toEqual(Array.from({ length: 150 }, (_, index) => 150 - index));
  });

  it("keeps the loaded cards if loading the others fails, and reports the error after them", async () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    const read = database.runSelect.bind(database);
    vi.spyOn(database, "runSelect").mockImplementation((sql, params) =>
      String(params?.[0]).startsWith("[21,") ? Promise.reject(new Error("damaged")) : read(sql, params),
    );
    const { session } = await study(Array.from({ length: 25 }, (_, index) => ({ queue: 2, due: index })));
    await until(session, (state) => state.pendingIds.length === 0);
    for (let count = 0; count < 20; count += 1) {
      expect(shownId(session)).toBe(count + 1);
      app.set(session.state, nextCard);
    }
    expect(shownId(session)).toBeUndefined();
    expect(isFinished(stateOf(session))).toBe(false);
    expect(stateOf(session).error).toBeDefined();
  });

  it("continues where the last session was closed, without additional new cards", async () => {
    const first = await study(Array.from({ length: 30 }, () => ({})));
    expect(stateOf(first.session).queue).toHaveLength(20);
    for (let count = 0; count < 5; count += 1) {
      await rate(first.session, Rating.easy);
      app.set(first.session.state, nextCard);
    }
    first.close();
    const second = await study();
    expect(stateOf(second.session).queue).toHaveLength(15);
    expect(shownId(second.session)).toBe(6);
    expect(finishReasonOf(stateOf(second.session))).toBe("newLimitReached");
  });

  it("has new cards again after midnight, also on the day when daylight saving time starts", async () => {
    clock.set("2026-03-28T23:50:00");
    const evening = await study(Array.from({ length: 45 }, () => ({})));
    for (let count = 0; count < 20; count += 1) {
      if (count === 10) clock.set("2026-03-29T00:10:00");
      await rate(evening.session, Rating.easy);
      app.set(evening.session.state, nextCard);
    }
    expect(isFinished(stateOf(evening.session))).toBe(true);
    clock.set("2026-03-29T23:30:00");
    expect(new Date(clock.now()).getTimezoneOffset()).toBe(-120);
    expect(await app.set(evening.session.start)).toBe(10);
    clock.set("2026-03-30T00:30:00");
    expect(await app.set(evening.session.start)).toBe(20);
  });

  it("continues with what is due by now, after a night or a raised limit, before it ends", async () => {
    const saveLimit = (perDay: number) =>
      database.runInDatabaseTransaction((transaction) => {
        const { newConfig, ...config } = deckConfig({ id: defaultDeckConfigId });
        const options = { ...config, newConfig: { ...newConfig, perDay } };
        return DeckRepository.saveDeckOptions(transaction, { id: defaultDeckId, options, now: clock.now() });
      });
    await saveLimit(2);
    const { session } = await study(Array.from({ length: 7 }, () => ({})));
    const studyAll = async () => {
      const seen: unknown[] = [];
      for (; !isFinished(stateOf(session)); await until(session, (state) => !state.isLoading)) {
        seen.push(shownId(session));
        await rate(session);
        app.set(session.state, nextCard);
      }
      return seen;
    };
    await saveLimit(3);
    expect(await studyAll()).toEqual([1, 2, 3]);
    expect(stateOf(session).remainingNewCount).toBe(4);

    await saveLimit(4);
    clock.set("2026-03-09T23:00:00");
    expect(await app.set(session.start)).toBe(1);
    clock.set("2026-03-10T08:00:00");
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE cards SET due = ? WHERE id = 1", [clock.now() / 1000]),
    );
    // The card that was left from yesterday counts towards the limit of the new day.
    expect(await studyAll()).toEqual([4, 1, 5, 6, 7]);
  });

  it("updates an edited card, removes a deleted one, and keeps the position", async () => {
    const { session } = await study([{}, {}, {}, {}]);
    app.set(session.state, nextCard);
    app.set(session.state, nextCard);
    const showing = () => showingAt(stateOf(session).queue, stateOf(session).currentIndex);
    const before = showing();
    await database.runInDatabaseTransaction(async (transaction) => {
      await transaction.runStatement("DELETE FROM cards WHERE id = 1");
      await transaction.runStatement(
        "UPDATE notes SET flds = 'new front' || char(31) || 'back' WHERE id = 3",
      );
    });
    await until(session, (state) => state.queue.length === 3);
    expect(shownId(session)).toBe(3);
    // Another value would flip the card back to its front.
    expect(showing()).toBe(before);
    expect(currentItem(stateOf(session))?.fieldValues.get("Front")).toBe("new front");
  });

  it("continues with the remaining cards if all that were loaded are deleted", async () => {
    const { session } = await study(Array.from({ length: 150 }, (_, index) => ({ queue: 2, due: index })));
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("DELETE FROM cards WHERE id <= 120"),
    );
    await until(session, (state) => state.queue.length === 30);
    expect(shownId(session)).toBe(121);
  });

  it("keeps the current card after its own answer has suspended it", async () => {
    const { session } = await study([{}, {}]);
    await rate(session);
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement("UPDATE cards SET queue = -1, flags = 1 WHERE id = 1"),
    );
    await until(session, (state) => currentItem(state)?.card.flags === 1);
    expect(stateOf(session)).toMatchObject({ currentIndex: 0, queue: { length: 2 } });
  });

  it("stays finished, with the reason, if extra study finds no cards", async () => {
    const { session } = await study(Array.from({ length: 21 }, () => ({})));
    for (let count = 0; count < 20; count += 1) {
      await rate(session);
      app.set(session.state, nextCard);
    }
    const end = stateOf(session);
    expect(finishReasonOf(end)).toBe("newLimitReached");
    const starting = app.set(session.start, { mode: "reviewAhead", aheadDays: 7 });
    expect(isFinished(stateOf(session))).toBe(true);
    expect(await starting).toBe(0);
    expect(stateOf(session)).toEqual(end);
    expect(await app.set(session.start, { mode: "extraNewCards", extraNewCount: 5 })).toBe(1);
    expect(isFinished(stateOf(session))).toBe(false);
  });

  it("uses the last of two parallel starts", async () => {
    await addTestCards(database, [{}, { queue: 2, due: 2_000_000_000 }]);
    const session = dailyCardSession();
    const first = app.set(session.start);
    const second = app.set(session.start, { mode: "cramMode" });
    expect([await first, await second]).toEqual([0, 2]);
    expect(stateOf(session).extended).toEqual({ mode: "cramMode" });
  });
});

describe("rating", () => {
  it("is stored once, even if several controls are used at once or the card is shown again", async () => {
    const { session } = await study([{}, {}]);
    const sources: AnswerFeedbackSource[] = [
      "swipe",
      "swipe",
      "bottomBar",
      "fanMenu",
      "choiceTap",
      "typeAnswer",
    ];
    // For a card that is not on screen.
    expect(await app.set(rateCard, session, { rating: 4, source: "swipe", cardId: 2 as CardId })).toBe(false);
    const outcomes = await Promise.all(sources.map((source) => rate(session, Rating.again, source)));
    expect(outcomes).toEqual([true, false, false, false, false, false]);
    expect(await rate(session)).toBe(false);
    app.set(session.state, nextCard);
    app.set(session.state, previousCard);
    expect(await rate(session)).toBe(false);
    expect(await readLog()).toMatchObject([{ cid: 1, ease: 1 }]);
    expect(energy.awardAnswerXp).toHaveBeenCalledTimes(1);
  });

  it("earns nothing if it could not be stored, shows an error, and can be repeated", async () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    const toast = vi.spyOn(AppToast, "error");
    const { session } = await study([{}]);
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement(
        "CREATE TRIGGER full BEFORE INSERT ON revlog BEGIN SELECT RAISE(ABORT, 'x'); END",
      ),
    );
    expect(await rate(session)).toBe(false);
    expect(toast).toHaveBeenCalledWith(
      expect.objectContaining({ zh: expect.stringMatching(/^复习记录保存失败：/) }),
    );
    expect(energy.awardAnswerXp).not.toHaveBeenCalled();
    expect(shownId(session)).toBe(1);
    await database.runInDatabaseTransaction((transaction) => transaction.runStatement("DROP TRIGGER full"));
    expect(await rate(session)).toBe(true);
    expect(await readLog()).toHaveLength(1);
  });

  it("waits for the energy guard, and is not stored if that refuses", async () => {
    const { session } = await study([{}]);
    energy.checkBeforeStudy.mockResolvedValueOnce(false);
    const [refused, ignored] = await Promise.all([rate(session), rate(session)]);
    expect([refused, ignored]).toEqual([false, false]);
    expect(sounds.play).not.toHaveBeenCalled();
    expect(await readLog()).toEqual([]);
    expect(await rate(session)).toBe(true);
  });

  it("is not checked against limits that a moved card may have used up, until that is due again", async () => {
    const { session } = await study([{}, {}]);
    for (const deckId of [7, 8]) {
      await database.runInDatabaseTransaction((transaction) =>
        transaction.runStatement("UPDATE cards SET did = ? WHERE id = 1", [deckId]),
      );
      await until(session, (state) => currentItem(state)?.card.did === deckId);
    }
    await rate(session);
    const lastCheck = () => energy.checkBeforeStudy.mock.lastCall;
    expect(lastCheck()).toMatchObject([{ card: { id: 1, queue: 0 }, isExtra: false, hasMovedCards: true }]);
    app.set(session.state, nextCard);
    await rate(session);
    expect(lastCheck()).toMatchObject([{ card: { id: 2 }, hasMovedCards: true }]);

    // When it is due again, the limits of its present deck have selected it.
    await database.runInDatabaseTransaction((transaction) =>
      transaction.runStatement(
        "INSERT INTO decks (id, name, mtime_secs, usn, common, kind) VALUES (8, 'New', 0, -1, x'', x'')",
      ),
    );
    clock.set("2026-06-09T10:00:00");
    app.set(session.state, nextCard);
    await until(session, (state) => !state.isLoading);
    await rate(session);
    expect(lastCheck()).toMatchObject([
      { card: { id: 1, queue: 2, did: 8 }, isExtra: false, hasMovedCards: false },
    ]);
  });

  it("measures the time since the card was shown, up to the maximum in the deck's options", async () => {
    answerClock.set(50_000);
    const { session } = await study([{}, {}, {}]);
    answerClock.set(52_500);
    await rate(session);
    answerClock.set(60_000);
    app.set(session.state, nextCard);
    answerClock.set(61_300);
    await rate(session);
    app.set(session.state, nextCard);
    answerClock.set(900_000);
    await rate(session);
    expect((await readLog()).map((row) => row.time)).toEqual([2500, 1300, 60_000]);
  });

  it.each(["self-test", "preview"])("changes nothing in a %s, but plays its sound", async (kind) => {
    const { session: daily } = await study([{}, {}]);
    await app.set(daily.start, { mode: "cramMode" });
    const session = kind === "preview" ? deckPreviewSession(stateOf(daily).queue, 9) : daily;
    if (kind === "preview") expect(stateOf(session).currentIndex).toBe(1);
    const before = await database.runSelect("SELECT * FROM cards");
    expect(await rate(session, Rating.again)).toBe(true);
    expect(await rate(session, Rating.again)).toBe(false);
    expect(await database.runSelect("SELECT * FROM cards")).toEqual(before);
    expect(await readLog()).toEqual([]);
    expect(energy.checkBeforeStudy).not.toHaveBeenCalled();
    expect(sounds.play.mock.calls).toEqual([["no.mp3"]]);
  });

  it("notifies lists once: when the session ends, or when the page closes before that", async () => {
    const { session, close } = await study([{}, {}, {}]);
    const changes = () => app.get(collectionChangeCounter);
    const start = changes();
    for (let count = 0; count < 3; count += 1) {
      await rate(session);
      expect(changes()).toBe(start);
      app.set(session.state, nextCard);
    }
    expect(changes()).toBe(start + 1);
    close();
    expect(changes()).toBe(start + 1);
    const next = await study([{}, {}]);
    const more = changes();
    await rate(next.session);
    next.close();
    expect(changes()).toBe(more + 1);
    const last = await study();
    const late = rate(last.session);
    last.close();
    await late;
    expect(changes()).toBe(more + 2);
  });
});
