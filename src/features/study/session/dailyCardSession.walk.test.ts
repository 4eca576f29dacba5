/*
 * Drives a study session through random walks of learner actions on a test collection and checks
 * it against a small model of what the learner expects. `start` fills the decks and opens a first
 * page; after that, `step` moves the clock, carries out one action, lets the app finish and calls
 * `compare`. An action that changes the collection must make the same change in the model, because
 * `compare` expects the stored cards and the review log to equal it. The page being checked is
 * held in `phone.page`, which `study` replaces and `studyInBetween` puts back. `checkSelection`
 * does not repeat the app's choice of cards; it only demands that the limits hold and that each
 * missing card has a reason.
 */
import fc from "fast-check";
import { beforeAll, expect, it, vi } from "vitest";
import { type AnkiCard, CardQueue } from "../../../core/db/AnkiCard";
import { provideDatabase } from "../../../core/db/appDatabaseProvider";
import { deleteItems, moveItems } from "../../../core/db/batchOperations";
import { deckConfig } from "../../../core/db/DeckConfig";
import { DeckRepository } from "../../../core/db/DeckRepository";
import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import { type CardId, type DeckId, defaultDeckConfigId } from "../../../core/db/ids";
import { readStoredNote, saveEditedNote, saveNewNotes } from "../../../core/db/notes/noteWrites";
import { StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { openTestCollection } from "../../../core/db/setup/openTestCollection";
import { createContainer } from "../../../core/state/createContainer";
import { clockProvider, preferenceStoreProvider } from "../../../core/state/services";
import { takeWalks } from "../../../core/takeWalks";
import { dayOf, laterByDays, startOfDay } from "../../../core/text/days";
import { deckAndAbove } from "../../../core/text/deckNames";
import { Navigator } from "../../../core/ui/navigator/Navigator";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { fixedClock } from "../../../platform/Clock";
import { memoryPreferenceStore } from "../../../platform/PreferenceStore";
import { createStudyEnergyGuard } from "../../economy/createStudyEnergyGuard";
import { EnergyProfileNotifier, presentProfile } from "../../economy/EnergyProfileNotifier";
import { shortageDialogs } from "../../economy/shortageDialogs";
import { studyEnergyGuardProvider } from "../../economy/studyEnergyGuardProvider";
import { deckDueJobs, readDeckDue } from "../../schedule/deckDue";
import { allDecks, type RemainingLimits } from "../../schedule/decksToday";
import { daysUntilDue } from "../../schedule/due";
import { previewRatings } from "../../schedule/nextReview";
import { Rating, ratings } from "../../schedule/Rating";
import { State } from "../../schedule/Scheduler";
import { StudyLimitsNotifier } from "../../schedule/StudyLimits";
import { type ExtendedStudyConfig, scheduleCards } from "../../schedule/scheduleCards";
import { unburySiblings } from "../../schedule/siblings";
import { reviewJobs } from "../../schedule/submitReview";
import { answerClockProvider } from "./answerClockProvider";
import { AnswerFeedbackCoordinator, answerFeedbackProvider } from "./answerFeedbackProvider";
import { canSkip, currentItem, isFinished, isRated, nextCard, previousCard } from "./DailyCardSessionState";
import { dailyCardSession, type StudySession } from "./dailyCardSession";
import { rateCard } from "./rateCard";
import { sessionJobs } from "./readTodaysCards";

// In the night after the first one, daylight saving time starts there.
process.env.TZ = "Europe/Berlin";
const minuteMs = 60_000;

/** The notes of "Music" have two cards, which bury each other. Its leeches are paused. */
const deckNames = ["Languages", "Languages::French", "Music"] as const;

type Pile = keyof RemainingLimits;

/** What the learner expects. */
interface Model {
  /** By deck name, or `allDecks`. */
  readonly limits: Map<string, RemainingLimits>;
  /**
   * The order of insertion matters. `compare` spreads this map into a list and expects it to equal
   * the rows sorted by card id, so new cards must be added with rising ids. `cardStep` also picks
   * cards by their position here.
   */
  readonly cards: Map<CardId, { deck: string; front: string; isPaused: boolean; schedule: Schedule }>;
  /**
   * Has the shape and the order of the `revlog` rows that `compare` reads. `countsToday` relies on
   * the order, too: the first answer of a card is the one that may use up a place for new cards.
   */
  readonly answers: { id: number; cid: CardId; ease: Rating; type: number; is_extra: number }[];
}

/** Type, interval, repetitions, lapses, stability, difficulty and step. */
type Schedule = readonly (number | null)[];

/** A study page. */
interface OpenPage {
  readonly deck: string;
  readonly session: StudySession;
  /** `undefined` while another page covers it. */
  cover?: () => void;
  /**
   * Written by `compare` while the page is open and kept while it is covered, so a step can still
   * change the card that the learner will return to. The card may have been deleted since.
   */
  shownId?: CardId;
  /**
   * Written by `compare`. Extra study is only started when it is set.
   */
  hasEnded: boolean;
  /** Cards that were rated on it. */
  readonly rated: Set<CardId>;
  /** Whether a limit was lowered since, or cards of another deck or session have used it up. */
  hasLessLeft: boolean;
  /** Its cards that were moved since. Their new decks do not limit them. */
  readonly moved: Set<CardId>;
}

type Phone = Awaited<ReturnType<typeof openPhone>>;

/**
 * Builds the app around a test database and one clock, which serves both as the time of day and as
 * the clock for thinking times. Time therefore stands still unless a step moves it.
 */
async function openPhone() {
  const database = await openTestCollection({ ...reviewJobs, ...sessionJobs, ...deckDueJobs });
  const clock = fixedClock("2026-03-27T18:00:00");
  const navigator = new Navigator(() => null);
  // One silent object stands in for both arguments of the feedback coordinator, so it has the
  // methods of either.
  const silence = { selectionClick() {}, lightImpact() {}, heavyImpact() {}, play() {} };
  const app = createContainer([
    provideDatabase(database),
    preferenceStoreProvider.provide(memoryPreferenceStore()),
    clockProvider.provide(clock),
    answerClockProvider.provide(clock),
    navigatorProvider.provide(navigator),
    answerFeedbackProvider.provide(new AnswerFeedbackCoordinator(silence, silence)),
  ]);
  // The guard takes the finished container as its argument, so it can only be provided after the
  // container exists.
  studyEnergyGuardProvider.provide(createStudyEnergyGuard(app))(app);
  const deckIds = new Map<string, DeckId>();
  const openPage = (deck: string): OpenPage => {
    // Only real decks are in `deckIds`. For `allDecks` the lookup gives `undefined`, which the
    // session takes as all decks.
    const session = dailyCardSession(deckIds.get(deck));
    // The subscription mounts the session, which makes it load its cards. The returned function
    // ends the subscription, which is what covering the page amounts to.
    const cover = app.sub(session.state, () => {});
    return { deck, session, cover, hasEnded: false, rated: new Set(), hasLessLeft: false, moved: new Set() };
  };
  return {
    ...{ app, clock, database, navigator, deckIds, openPage, page: openPage(allDecks) },
    change: (action: (transaction: DatabaseTransaction, now: number) => Promise<unknown>) =>
      database.runInDatabaseTransaction((transaction) => action(transaction, clock.now())),
    /** The cards of a session that would start now. */
    select(deck: string) {
      // Selects afresh from the database, independently of what the open session has loaded.
      // During the walks `Math.random` is mocked, so chance does not make two selections differ.
      const study = { deckId: deckIds.get(deck), limits: app.get(StudyLimitsNotifier), now: clock.now() };
      return scheduleCards(database, { ...study, random: Math.random });
    },
    async readCards() {
      // The fields of a note are joined by character 31, so the front is the text before the first
      // one. Cards of the same note share this front. Sorting by id is what makes the rows
      // comparable with the model.
      const cards = await database.runSelect<AnkiCard & { deck: string; front: string }>(
        `SELECT cards.*, name AS deck, substr(flds, 1, instr(flds, char(31)) - 1) AS front
         FROM cards JOIN notes ON notes.id = nid JOIN decks ON decks.id = did ORDER BY cards.id`,
      );
      return cards.map((card) => {
        // A card with empty `data` has no memory state yet and gets three nulls. With
        // `{"s":9,"d":5}` the result is 9, 5 and null.
        const { s = null, d = null, step = null } = JSON.parse(card.data || "{}");
        const schedule: Schedule = [card.type, card.ivl, card.reps, card.lapses, s, d, step];
        return { ...card, isPaused: card.queue === -1, schedule };
      });
    },
  };
}

/** The database runs in this thread, so the app has finished its work when the next timer fires. */
const settle = () => new Promise((resolve) => setTimeout(resolve));

/**
 * The limits of a deck are set before its notes are added, and the page is opened last, so the
 * first session finds the prepared cards. Walks do not share state, as each call opens its own
 * collection.
 */
async function start() {
  const model: Model = { limits: new Map(), cards: new Map(), answers: [] };
  const phone = await openPhone();
  await setLimits(model, phone, { deck: allDecks, new: 20, review: 200 });
  for (const deck of deckNames) {
    await phone.change(async (transaction, now) =>
      phone.deckIds.set(deck, await DeckRepository.createDeck(transaction, { name: deck, now })),
    );
    await setLimits(model, phone, { deck, new: 3, review: 3 });
    await addNotes(model, phone, { deck, count: 3 });
  }
  // Turns cards with even ids into review cards. They are due between one day ago and three days
  // ahead, in steps of half a day: a remainder of 0 gives minus one day, and 8 gives 8 × 12 hours
  // minus one day.
  await phone.change((transaction, now) =>
    transaction.runStatement(
      `UPDATE cards SET type = 2, queue = 2, ivl = 9, reps = 4, due = ? + id % 9 * 43200, data = '{"s":9,"d":5}'
       WHERE id % 2 = 0`,
      [now / 1000 - 86_400],
    ),
  );
  // `addNotes` recorded the schedules before the update above, so they must be read again.
  for (const { id, schedule } of await phone.readCards()) model.cards.get(id)!.schedule = schedule;
  await study(phone, allDecks);
  return { model, real: phone };
}

/**
 * Changes a limit in the model and in the app. The general limit lives in the preferences, the
 * others in the options of their deck.
 */
async function setLimits(
  { limits }: Model,
  { app, deckIds, change, page }: Phone,
  { deck, ...limit }: RemainingLimits & { deck: string },
) {
  limits.set(deck, limit);
  // Also set when the limit is raised. That only makes `rate` look at the selection before it
  // judges a refusal.
  page.hasLessLeft = true;
  if (deck === allDecks) {
    const general = { globalNewLimit: limit.new, globalReviewLimit: limit.review };
    return app.set(StudyLimitsNotifier, { ...app.get(StudyLimitsNotifier), ...general });
  }
  const bury = deck === "Music";
  const { newConfig, revConfig, lapseConfig, ...others } = deckConfig({ id: defaultDeckConfigId });
  // `maxTaken` differs for each deck through the length of its name: 69 for "Languages", 77 for
  // "Languages::French" and 65 for "Music".
  const options = {
    ...others,
    // Subdecks with the same options would change, too.
    maxTaken: 60 + deck.length,
    newConfig: { ...newConfig, perDay: limit.new, bury, delays: bury ? [1, 45] : [1, 10] },
    revConfig: { ...revConfig, perDay: limit.review, bury },
    lapseConfig: { ...lapseConfig, leechFails: 2, leechAction: Number(bury) },
  };
  await change((transaction, now) =>
    DeckRepository.saveDeckOptions(transaction, { id: deckIds.get(deck)!, options, now }),
  );
}

async function addNotes(
  { cards }: Model,
  { change, deckIds, readCards }: Phone,
  { deck, count }: { deck: string; count: number },
) {
  const notetype = stockNotetypeForKind(deck === "Music" ? StockKind.reversed : StockKind.basic);
  // The number of cards before the batch keeps the fronts within it distinct. The first deck gets
  // "front 0" to "front 2", the second continues at 3. After deletions a front can occur twice, so
  // cards are told apart by id.
  const fields = (index: number) => [`front ${cards.size + index}`, "back"];
  const notes = Array.from({ length: count }, (_, index) => ({ notetype, fields: fields(index), tags: [] }));
  await change((transaction, now) => saveNewNotes(transaction, { notes, deckId: deckIds.get(deck)!, now }));
  // Reads all cards again and adds those the model does not know, because one note may have
  // produced two cards. The rows come sorted by id, which keeps the order of the map.
  for (const { id, front, schedule } of await readCards())
    if (!cards.has(id)) cards.set(id, { deck, front, isPaused: false, schedule });
}

async function study(phone: Phone, deck: string) {
  // The old page is covered first, so its session has reported its reviews and stopped listening
  // before the new one loads. Nothing happens if it was covered already.
  phone.page.cover?.();
  phone.page = phone.openPage(deck);
  await settle();
}

/** Rates the card on screen with a double tap. Returns whether the rating was accepted. */
async function rate(model: Model, phone: Phone, rating: Rating): Promise<boolean> {
  const { app, clock, navigator, page } = phone;
  const state = app.get(page.session.state);
  const item = currentItem(state);
  if (!page.cover || !item || isRated(state)) return false;
  const { card } = item;
  const cid = card.id;
  // Computed before the tap from the same item and at the same time, since the clock does not move
  // during a rating. The stored schedule must match this preview.
  const next = previewRatings(item, clock.now())[rating];
  const hasEnergy = presentProfile(app.get).totalEnergy > 0;
  const tap = () => app.set(rateCard, page.session, { rating, source: "bottomBar", cardId: cid });
  // Both taps start before anything is awaited, so the second one arrives while the first is in
  // progress. It must be turned down even if the first is accepted.
  const taps = [tap(), tap()];
  await settle();
  // A refusal shows as an open layer. It has to be closed, or the next rating would find it and
  // count as refused, too.
  const isRefused = navigator.getLayers().some(({ isOpen }) => isOpen);
  if (isRefused) navigator.back();
  expect(await Promise.all(taps)).toEqual([!isRefused, false]);
  // Without energy, a refusal needs no further reason. With energy, the card must be beyond the
  // limits: they have become tighter since the page opened, a new session would not choose the
  // card, and it was not moved to another deck.
  if (isRefused && hasEnergy) {
    const isOverLimit = page.hasLessLeft && !(await phone.select(page.deck)).cardIds.includes(cid);
    expect(isOverLimit && !page.moved.has(cid), `whether card ${cid} is beyond the limits`).toBe(true);
  }
  // Cramming leaves no trace: the model gets no answer and keeps the schedule, so `compare` fails
  // if the app stores anything.
  if (isRefused || state.extended?.mode === "cramMode") return !isRefused;

  page.rated.add(cid);
  // The id is the one value taken over from the app, as the model cannot predict it. If nothing
  // was stored, this is the id of an older answer, and the comparison of the logs fails.
  const [log] = await phone.database.runSelect<{ id: number }>("SELECT max(id) AS id FROM revlog");
  // Translates the type the card had before the rating into that of the log: new and learning
  // cards give 0, review cards 1 and relearning cards 2.
  const type = [0, 0, 1, 2][card.type]!;
  model.answers.push({
    id: log!.id,
    cid,
    ease: rating,
    type,
    is_extra: Number(state.extended !== undefined),
  });
  // Only forgetting a review card counts as a lapse; "again" during relearning does not. A review
  // card with 4 repetitions and no lapse that is forgotten gets 5 and 1. The second lapse pauses
  // it if it is in "Music".
  const isForgotten = card.type === State.review && rating === Rating.again;
  const lapses = card.lapses + Number(isForgotten);
  const { stability, difficulty } = next.memory!;
  const step = next.state === State.review ? null : next.step;
  const expected = model.cards.get(cid)!;
  expected.schedule = [next.state, next.interval ?? 0, card.reps + 1, lapses, stability, difficulty, step];
  if (isForgotten && lapses > 1 && expected.deck === "Music") expected.isPaused = true;
  return true;
}

/**
 * Stops at the first rating that is not accepted, at the end of the session or at `maximum`.
 * Moving on after each rating is required, because `rate` turns down a card that is already rated.
 */
async function rateAll(model: Model, phone: Phone, rating: Rating, maximum = 30) {
  for (let left = maximum; left > 0 && (await rate(model, phone, rating)); left -= 1) {
    phone.app.set(phone.page.session.state, nextCard);
    await settle();
  }
}

/**
 * Checks the stored data first, then the numbers on the home page against fresh selections, and
 * finally what the open page shows.
 */
async function compare(model: Model, phone: Phone) {
  const { app, clock, database, page } = phone;
  const cards = await phone.readCards();
  expect(
    cards.map(({ id, deck, front, isPaused, schedule }) => [id, { deck, front, isPaused, schedule }]),
  ).toEqual([...model.cards]);
  const log = await database.runSelect("SELECT id, cid, ease, type, is_extra FROM revlog ORDER BY id");
  expect(log).toEqual(model.answers);

  const now = clock.now();
  const home = await readDeckDue(database, { limits: app.get(StudyLimitsNotifier), now });
  // The set avoids a second check when the page studies all decks.
  for (const deck of new Set([allDecks, page.deck])) {
    const selected = new Set((await phone.select(deck)).cardIds);
    // The home page and the session count in different ways but must arrive at the same total.
    const { toRepeat, new: newCards } = home.get(deck)!.remaining;
    expect(selected.size, `cards in a session of "${deck}"`).toBe(toRepeat + newCards);
    checkSelection(model, { deck, cards, selected, now });
  }

  // A covered page is not checked, so `shownId` and `hasEnded` keep what was last on screen.
  if (!page.cover) return;
  const state = app.get(page.session.state);
  const shown = currentItem(state);
  page.shownId = shown?.card.id;
  // Read before it is overwritten, so that the checks of an ended session run only in the step
  // that ends it. Later steps can make more cards due while the page stays ended.
  const hadEnded = page.hasEnded;
  page.hasEnded = isFinished(state);
  expect(shown !== undefined, "whether a card is shown").toBe(!page.hasEnded);
  const stored = new Map(cards.map((card) => [card.id, card]));
  // Later learning steps are not awaited.
  const isSoon = (id: CardId) => {
    // Review cards count whatever their time of day. Other cards count if they are due within 20
    // minutes, including that limit; their due time is in seconds.
    const { queue, due } = stored.get(id)!;
    return queue === CardQueue.review || due * 1000 <= now + 20 * minuteMs;
  };
  if (shown) {
    const { id } = shown.card;
    // A deleted card has no front in the model, so this fails if it stays on screen.
    expect(shown.note.flds[0]).toBe(model.cards.get(id)?.front);
    // A rated card already has its next due time, so the checks below no longer apply to it.
    if (isRated(state)) return;
    const days = daysUntilDue(stored.get(id)!, now);
    // Outside extra study a card must be due today, and one that was rated here may only return
    // when it is due soon. A card with a learning step of 45 minutes must not come back at once,
    // as 45 is more than 20.
    const mayAsk = state.extended ? days !== undefined : days === 0 && (isSoon(id) || !page.rated.has(id));
    expect(mayAsk, `whether card ${id} may be asked`).toBe(true);
  } else if (!hadEnded && !state.extended && new Date(now).getHours() >= 8) {
    // In the night, a session may end although a new day has begun.
    const { cardIds, countKeptBack } = await phone.select(page.deck);
    expect(cardIds.filter(isSoon), "cards that are due at the end").toEqual([]);
    // Siblings that were buried since the start are still counted.
    if (page.deck !== "Music" && page.deck !== allDecks) expect(state).toMatchObject(await countKeptBack());
  }
}

/** A deck, those above it, and all decks. */
const scopesOf = (deck: string) => [...deckAndAbove(deck), allDecks];

interface Selection {
  readonly deck: string;
  readonly cards: Awaited<ReturnType<Phone["readCards"]>>;
  readonly selected: ReadonlySet<CardId>;
  readonly now: number;
}

/** Expects the cards of a session to be within the limits, and a reason for each card that is left out. */
function checkSelection(model: Model, { deck: studiedDeck, cards, selected, now }: Selection) {
  // Gives `undefined` for cards that are not due today and for those in learning queues, which no
  // daily limit holds back.
  const pileOf = (card: AnkiCard) =>
    daysUntilDue(card, now) !== 0 ? undefined : ({ 0: "new", 2: "review" } as const)[card.queue];
  // Whether a card has used up a place today. For new cards only the first answer counts, so a
  // card introduced yesterday takes no place among today's new ones. Answers from extra study do
  // not count, and a card counts once however often it was reviewed.
  const countsToday = (id: CardId, pile: Pile) => {
    const answers = model.answers.filter(({ cid }) => cid === id);
    return (pile === "new" ? answers.slice(0, 1) : answers).some(
      (answer) =>
        answer.id >= startOfDay(dayOf(now)) && !answer.is_extra && answer.type === Number(pile === "review"),
    );
  };
  /** How many more cards the limit allows. The general one applies to each deck that is studied. */
  const roomFor = (pile: Pile, limited: string) => {
    // The general limit is applied to the studied deck with its subdecks, the limit of a deck to
    // that deck with its subdecks.
    const scope = limited === allDecks ? studiedDeck : limited;
    const inside = cards.filter(({ deck }) => scopesOf(deck).includes(scope));
    const chosen = inside.filter((card) => selected.has(card.id) && pileOf(card) === pile);
    const answered = inside.filter(({ id }) => countsToday(id, pile));
    // With a limit of 3, one card answered and two chosen, 0 is left. A limit lowered to 0 after
    // two answers leaves −2, which is allowed as long as nothing more is chosen. Hence the check
    // below needs a chosen card.
    const room = model.limits.get(limited)![pile] - answered.length - chosen.length;
    if (chosen.length > 0) expect(room, `${pile} cards left for "${limited}"`).toBeGreaterThanOrEqual(0);
    return room;
  };
  // Filling this table also runs the checks inside `roomFor`, for each deck and both piles.
  const room = Object.fromEntries(
    [allDecks, ...deckNames].map((name) => [
      name,
      { new: roomFor("new", name), review: roomFor("review", name) },
    ]),
  );
  const leftOut = cards.filter(({ id, deck }) => scopesOf(deck).includes(studiedDeck) && !selected.has(id));
  const courseOf = ({ deck }: { deck: string }) => deckAndAbove(deck).at(-1);
  for (const card of leftOut) {
    const pile = pileOf(card);
    // A new or review card may be missing if a limit on its deck, on one above or on all decks is
    // used up, or if a sibling was chosen. The sibling's deck decides whether it buries, since
    // siblings can be moved apart. A learning card that is due today has no excuse.
    const hasReason = pile
      ? scopesOf(card.deck).some((name) => room[name]![pile] <= 0) ||
        cards.some(({ id, nid, deck }) => nid === card.nid && deck === "Music" && selected.has(id)) ||
        // New cards wait until all reviews of their course are done.
        (pile === "new" &&
          leftOut.some((other) => pileOf(other) === "review" && courseOf(other) === courseOf(card)))
      : daysUntilDue(card, now) !== 0;
    expect(hasReason, `whether card ${card.id} may be missing in "${studiedDeck}"`).toBe(true);
  }
}

const step = <Arg>(
  name: string,
  args: fc.Arbitrary<Arg>,
  act: (model: Model, phone: Phone, arg: Arg) => unknown,
) =>
  args.map(
    (arg): fc.AsyncCommand<Model, Phone> => ({
      // Steps can follow each other in any order, so each must cope with the state it finds, if
      // need be by doing nothing.
      check: () => true,
      async run(model, phone) {
        // Moves the time on before the action, so two steps do not happen at the same moment.
        phone.clock.set(phone.clock.now() + 5000);
        await act(model, phone, arg);
        await settle();
        await compare(model, phone);
      },
      // Names the step in the report of a failed walk. A step without an argument appears as
      // `next()`, because `JSON.stringify` gives `undefined` for it.
      toString: () => `${name}(${JSON.stringify(arg) ?? ""})`,
    }),
  );

/** A change of one card. 0 is the card on screen. */
const cardStep = (name: string, act: (model: Model, phone: Phone, id: CardId) => unknown) =>
  step(name, fc.oneof(fc.constant(0), fc.nat(9)), (model, phone, number) => {
    // The numbers 1 to 9 stand for the positions 1, 3, 5 and so on up to 17. With the 12 cards of
    // the start, 7 to 9 lie beyond the end, and the step does nothing.
    const id = number === 0 ? phone.page.shownId : [...model.cards.keys()][number * 2 - 1];
    return id && model.cards.has(id) && act(model, phone, id);
  });

const nothing = fc.constant(undefined);
const anyDeck = fc.constantFrom(...deckNames);
const anyDeckOrAll = fc.constantFrom(allDecks, ...deckNames);
const anyLimit = fc.integer({ min: 0, max: 6 });

/**
 * With a maximum of 1, the page moves on only if the rating was accepted.
 */
const rateAndMoveOn = step("rate", fc.constantFrom(...ratings), (model, phone, rating) =>
  rateAll(model, phone, rating, 1),
);

/** Lets time pass. Home unburies cards in the morning, also while a page covers it. */
function waitUntil({ clock, database }: Phone, moment: number) {
  clock.set(moment);
  return unburySiblings(database, moment);
}

const commands = [
  ...[rateAndMoveOn, rateAndMoveOn, rateAndMoveOn, rateAndMoveOn],
  step("rateAndStay", fc.constantFrom(...ratings), rate),
  step("rateAll", fc.constantFrom(Rating.good, Rating.easy), rateAll),
  step("next", nothing, (_, { app, page }) => {
    const state = app.get(page.session.state);
    if (page.cover && (isRated(state) || canSkip(state))) app.set(page.session.state, nextCard);
  }),
  step("back", nothing, (_, { app, page }) => {
    if (page.cover && currentItem(app.get(page.session.state))) app.set(page.session.state, previousCard);
  }),
  step("study", anyDeckOrAll, (_, phone, deck) => study(phone, deck)),
  step("coverOrReturn", nothing, (_, { app, page }) => {
    // `void` runs the function that covers the page and stores `undefined`, which marks it as
    // covered. Otherwise a new subscription opens it again.
    page.cover = page.cover ? void page.cover() : app.sub(page.session.state, () => {});
  }),
  step("studyInBetween", anyDeck, async (model, phone, deck) => {
    // Keeps the page while another session rates up to two cards, then puts it back and subscribes
    // anew, as the old subscription has ended. The page is open afterwards even if it was covered
    // before.
    const { page } = phone;
    await study(phone, deck);
    await rateAll(model, phone, Rating.easy, 2);
    phone.page.cover?.();
    phone.page = page;
    page.cover = phone.app.sub(page.session.state, () => {});
    page.hasLessLeft = true;
  }),
  step(
    "studyMore",
    fc.constantFrom<ExtendedStudyConfig>(
      { mode: "reviewAhead", aheadDays: 3 },
      { mode: "extraNewCards", extraNewCount: 2 },
      { mode: "cramMode" },
      { mode: "forgottenAndStarred" },
    ),
    (_, { app, page }, extended) => page.hasEnded && page.cover && app.set(page.session.start, extended),
  ),
  step("wait", fc.constantFrom(1, 12, 100, 300), (_, phone, minutes) =>
    waitUntil(phone, phone.clock.now() + minutes * minuteMs),
  ),
  step("waitUntil", fc.constantFrom("23:55", "03:55", "08:30"), (_, phone, time) => {
    const now = phone.clock.now();
    // A time without a zone is read as local time. At 18:00, "23:55" is still today, while "03:55"
    // has passed and means tomorrow.
    const today = new Date(`${dayOf(now)}T${time}`).getTime();
    return waitUntil(phone, today > now ? today : laterByDays(today, 1));
  }),
  cardStep("edit", async ({ cards }, { change, deckIds, readCards }, id) => {
    const { nid, deck, front } = (await readCards()).find((card) => card.id === id)!;
    const fields = [`${front}!`, "back"];
    await change(async (transaction, now) => {
      const { notetype } = (await readStoredNote(transaction, nid))!;
      const note = { id: nid, notetype: notetype!, fields, tags: [], deckId: deckIds.get(deck)! };
      await saveEditedNote(transaction, { ...note, movesCards: false, now });
    });
    // An edit belongs to the note, so each card of that note gets the new front in the model.
    for (const card of await readCards()) if (card.nid === nid) cards.get(card.id)!.front = fields[0]!;
  }),
  cardStep("delete", ({ cards }, { change }, id) => {
    // Only this card leaves the model. A sibling must therefore survive, although a note without
    // cards is deleted.
    cards.delete(id);
    return change((transaction) => deleteItems(transaction, { cards: [id] }, { emptyNotes: "delete" }));
  }),
  cardStep("pauseOrResume", ({ cards }, { change }, id) => {
    const card = cards.get(id)!;
    card.isPaused = !card.isPaused;
    // The schedule begins with the card type, which serves as the queue when the card is resumed:
    // 0 for a new card, 2 for a review card. This also lifts the pause of a leech.
    const queue = card.isPaused ? -1 : card.schedule[0]!;
    return change((transaction) =>
      transaction.runStatement("UPDATE cards SET queue = ? WHERE id = ?", [queue, id]),
    );
  }),
  ...deckNames.map((deck) =>
    cardStep(`moveTo${deck}`, ({ cards }, { app, change, deckIds, page }, id) => {
      const card = cards.get(id)!;
      // Moving a card to its own deck must change nothing, so it does not loosen the checks in
      // `rate`. `moved` only takes cards that the session has loaded or still intends to load.
      if (card.deck !== deck) {
        page.hasLessLeft = true;
        const { queue, pendingIds } = app.get(page.session.state);
        if (pendingIds.includes(id) || queue.some((item) => item.card.id === id)) page.moved.add(id);
      }
      card.deck = deck;
      return change((transaction, now) =>
        moveItems(transaction, { cards: [id] }, { to: deckIds.get(deck)!, now }),
      );
    }),
  ),
  step("addNotes", anyDeck, (model, phone, deck) => addNotes(model, phone, { deck, count: 2 })),
  step("setLimits", fc.record({ deck: anyDeckOrAll, new: anyLimit, review: anyLimit }), setLimits),
  step("setEnergy", fc.constantFrom(0, 50), (_, { app }, energy) => {
    // With 0, `rate` accepts a refusal without asking whether the limits explain it.
    const pools = { dailyBaseEnergy: energy, dailyExtraEnergy: 0, totalEnergy: energy };
    app.set(EnergyProfileNotifier, { ...presentProfile(app.get), ...pools });
  }),
];

beforeAll(async () => {
  // `rate` looks for an open dialog after a single timer, so the dialogs must be ready before the
  // first walk.
  await shortageDialogs();
  for (const method of ["debug", "info", "warn"] as const)
    vi.spyOn(console, method).mockImplementation(() => {});
  // Replaces the function for the app as well, so the same walk leads to the same choices.
  vi.spyOn(Math, "random").mockReturnValue(0.5);
});

it("asks for each card that is due, once, and stores what the learner has answered", () =>
  takeWalks(commands, start, { runs: 20, maxSteps: 40 }));
