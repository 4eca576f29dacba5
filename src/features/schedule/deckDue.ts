import type { AppDatabase, CollectionReader, JobKey } from "../../core/db/engine/AppDatabase";
import { databaseJob } from "../../core/db/engine/DatabaseServer";
import { isMastered } from "../../core/db/masteredInterval";
import { endOfStudyDay } from "../../core/text/days";
import { deckAndAbove, parentDeckName } from "../../core/text/deckNames";
import {
  allDecks,
  type DeckToday,
  leastRoom,
  type Room,
  type RoomsToday,
  readDecksToday,
  roomsToday,
} from "./decksToday";
import { pileConditions, type StudyPile } from "./due";
import type { StudyLimits } from "./StudyLimits";
import { sharedPileReader } from "./sharedPileReader";
import { pileReader, readTodaysPiles } from "./todaysPiles";

interface PileCounts extends Readonly<Record<StudyPile, number>> {
  /** Reviews, and what is in its steps. Screens call the reviews alone "due". */
  readonly toRepeat: number;
}

/** The cards of a deck together with all decks below it. Every screen that counts cards reads this. */
export interface DeckDue {
  /** All cards, suspended ones too. */
  readonly total: number;
  /** Those that come back in weeks: `isMastered`. */
  readonly mastered: number;
  /** They have left their first steps: `wasLearnt`. */
  readonly learnt: number;
  /** Kept out of study. */
  readonly suspended: number;
  /** Different cards answered today. */
  readonly answered: number;
  /** Due today, or new, whatever the limits say. */
  readonly available: PileCounts;
  /** What a session that starts now brings. */
  readonly remaining: PileCounts;
  /** The day's goal: all cards answered today or still to come, each once. So it stays while the learner works. */
  readonly target: number;
}

const noCards = { learning: 0, review: 0, new: 0, toRepeat: 0 };

/** For a deck that is not there. */
export const nothingDue: DeckDue = {
  total: 0,
  mastered: 0,
  learnt: 0,
  suspended: 0,
  answered: 0,
  available: noCards,
  remaining: noCards,
  target: 0,
};

/** Whether a session that starts now brings anything. Cards that were answered today may still be in their steps. */
export const hasCardsLeft = ({ remaining }: DeckDue) => remaining.toRepeat + remaining.new > 0;

const percent = (count: number, total: number) => (total < 1 ? 0 : Math.floor((count * 100) / total));

/** Whole, from 0 to 100. */
export const masteredPercent = ({ mastered, total }: DeckDue) => percent(mastered, total);
export const learntPercent = ({ learnt, total }: DeckDue) => percent(learnt, total);

const noTally = {
  total: 0,
  mastered: 0,
  learntActive: 0,
  learntAside: 0,
  suspended: 0,
  learning: 0,
  review: 0,
  new: 0,
  answered: 0,
  answeredAgain: 0,
};
type Tally = typeof noTally;

// Each count is one range of an index; sums over all cards take twice as long.
const counts = Object.entries({
  total: "1",
  mastered: isMastered,
  learntActive: "queue IN (2, 3)",
  learntAside: "queue < 0 AND type IN (2, 3)",
  suspended: "queue = -1",
  ...pileConditions,
}).map(
  ([name, condition]) => `(SELECT count(*) FROM cards WHERE did = decks.id AND ${condition}) AS ${name}`,
);

export interface DueToday {
  readonly limits: StudyLimits;
  readonly now: number;
}

const job: JobKey<DueToday, ReadonlyMap<string, DeckDue>> = { name: "deckDue" };

/** By full name, or `allDecks`. A parent that is missing has an entry too. */
export const readDeckDue = (database: AppDatabase, today: DueToday) => database.runJob(job, today);

/** Beside the database: home waits for it, and it may ask for the piles of many decks. */
export const deckDueJobs = databaseJob(job, (today, { read }) =>
  read((connection) => loadDeckDue(connection, today)),
);

export async function loadDeckDue(
  reader: CollectionReader,
  { limits, now }: DueToday,
): Promise<ReadonlyMap<string, DeckDue>> {
  const decks = await readDecksToday<Tally>(reader, now, counts);
  const families = familiesOf(decks);
  const tallies = new Map([...families].map(([name, family]) => [name, tallyOf(family)]));
  const rooms = roomsToday(decks, limits);
  const left = cardsLeft(decks, { names: [...families.keys()], rooms });
  const isCounted = isCountedByCard(decks);
  const counted = [...left].filter(([name, room]) => isCounted(name, tallies.get(name)!, room));
  const readPile = counted.length > few ? sharedPileReader(reader, decks) : pileReader(reader);
  const until = endOfStudyDay(now);
  for (const [top] of counted) {
    const piles = await readTodaysPiles(reader, { decks: families.get(top)!, top, rooms, until }, readPile);
    left.set(top, { new: piles.new.length, review: piles.review.length });
  }
  return new Map([...left].map(([name, cards]) => [name, deckDue(tallies.get(name)!, cards)]));
}

/** By full name: each deck with all below it, and all decks together. */
function familiesOf<Deck extends DeckToday>(decks: readonly Deck[]): ReadonlyMap<string, readonly Deck[]> {
  const families = new Map<string, Deck[]>([[allDecks, []]]);
  for (const deck of decks)
    for (const name of [...deckAndAbove(deck.name), allDecks]) {
      const family = families.get(name);
      if (family) family.push(deck);
      else families.set(name, [deck]);
    }
  return families;
}

function tallyOf(decks: readonly Tally[]): Tally {
  const tally = { ...noTally };
  for (const deck of decks)
    for (const key of Object.keys(noTally) as (keyof Tally)[]) tally[key] += deck[key];
  return tally;
}

/** What the limits leave of each family. */
function cardsLeft(
  decks: readonly (DeckToday & Tally)[],
  { names, rooms }: { names: readonly string[]; rooms: RoomsToday },
): Map<string, Room> {
  const passed = new Map<string, Room>(decks.map((deck) => [deck.name, deck]));
  const left = new Map<string, Room>();
  // A deck passes on what its limit lets through, so those below come first.
  for (const name of names.toSorted().reverse()) {
    const through = leastRoom(passed.get(name) ?? noTally, rooms.own(name));
    left.set(name, leastRoom(through, rooms.studied(name)));
    if (name === allDecks) continue;
    const above = parentDeckName(name) ?? allDecks;
    passed.set(above, sum(passed.get(above) ?? noTally, through));
  }
  return left;
}

/** The cards of so many decks are read one by one; for more, the first cards of all are read at once. */
const few = 20;

/**
 * Sums say what a session brings, and are quick. Only where cards keep others back, those of their note or new ones, the
 * session itself has to be asked.
 */
function isCountedByCard(decks: readonly DeckToday[]) {
  const postponing = new Set(
    decks
      .filter((deck) => deck.postponesAfterNew || deck.postponesAfterReview)
      .flatMap(({ name }) => [...deckAndAbove(name), allDecks]),
  );
  return (name: string, tally: Tally, room: Room) =>
    postponing.has(name) ? room.new + room.review > 0 : room.new > 0 && room.review < tally.review;
}

const sum = (a: Room, b: Room): Room => ({ new: a.new + b.new, review: a.review + b.review });

function deckDue(tally: Tally, { new: newLeft, review: reviewsLeft }: Room): DeckDue {
  const { total, mastered, suspended, learning, review, new: newCards, answered, answeredAgain } = tally;
  const toRepeat = learning + reviewsLeft;
  return {
    total,
    mastered,
    learnt: tally.learntActive + tally.learntAside,
    suspended,
    answered,
    available: { learning, review, new: newCards, toRepeat: learning + review },
    remaining: { learning, review: reviewsLeft, new: newLeft, toRepeat },
    target: answered - answeredAgain + toRepeat + newLeft,
  };
}
