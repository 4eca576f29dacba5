import type { AppDatabase, CollectionReader, JobKey } from "../../core/db/engine/AppDatabase";
import { databaseJob } from "../../core/db/engine/DatabaseServer";
import { isMastered } from "../../core/db/masteredInterval";
import { endOfStudyDay } from "../../core/text/days";
import { deckAndAbove, parentDeckName } from "../../core/text/deckNames";
import {
  allDecks,
  type DeckToday,
  minRemaining,
  type RemainingByDeck,
  type RemainingLimits,
  readDecksToday,
  remainingByDeck,
} from "./decksToday";
import { pileConditions, type StudyPile } from "./due";
import type { StudyLimits } from "./StudyLimits";
import { sharedPileReader } from "./sharedPileReader";
import { pileReader, readTodaysPiles } from "./todaysPiles";

interface PileCounts extends Readonly<Record<StudyPile, number>> {
  /** Reviews and cards in learning steps. Screens call only the reviews "due". */
  readonly toRepeat: number;
}

/** The card counts of a deck, including its subdecks. All screens use these. */
export interface DeckDue {
  /** All cards, including suspended ones. */
  readonly total: number;
  /** With an interval of weeks: see `isMastered`. */
  readonly mastered: number;
  /** Past their first learning steps: see `wasLearnt`. */
  readonly learnt: number;
  readonly suspended: number;
  /** Different cards answered today. */
  readonly answered: number;
  /** Due today or new, regardless of the limits. */
  readonly available: PileCounts;
  /** The cards of a session that starts now. */
  readonly remaining: PileCounts;
  /** The day's goal: cards answered today and cards still to come, each once. It is constant during study. */
  readonly target: number;
}

const noCards = { learning: 0, review: 0, new: 0, toRepeat: 0 };

/** For a missing deck. */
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

/** Whether a session that starts now has any cards. Some may be in learning steps, and answered today. */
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

// Each count reads one range of an index. Sums over all cards would take twice as long.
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

/** By full deck name, or `allDecks`. Missing parent decks have an entry, too. */
export const readDeckDue = (database: AppDatabase, today: DueToday) => database.runJob(job, today);

/** Runs in the database worker: home waits for it, and it may need many queries. */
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
  const remaining = remainingByDeck(decks, limits);
  const allowedCards = cardsLeft(decks, { names: [...families.keys()], remaining });
  const isCounted = isCountedByCard(decks);
  const countedByCard = [...allowedCards].filter(([name, allowed]) =>
    isCounted(name, tallies.get(name)!, allowed),
  );
  const readPile =
    countedByCard.length > maxSingleReads ? sharedPileReader(reader, decks) : pileReader(reader);
  const until = endOfStudyDay(now);
  for (const [top] of countedByCard) {
    const piles = await readTodaysPiles(
      reader,
      { decks: families.get(top)!, top, remaining, until },
      readPile,
    );
    allowedCards.set(top, { new: piles.new.length, review: piles.review.length });
  }
  return new Map([...allowedCards].map(([name, cards]) => [name, deckDue(tallies.get(name)!, cards)]));
}

/** Groups the decks by full name: each deck with its subdecks, and all decks together. */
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

/** The cards of each group that the limits allow. */
function cardsLeft(
  decks: readonly (DeckToday & Tally)[],
  { names, remaining }: { names: readonly string[]; remaining: RemainingByDeck },
): Map<string, RemainingLimits> {
  const allowedBelow = new Map<string, RemainingLimits>(decks.map((deck) => [deck.name, deck]));
  const allowedCards = new Map<string, RemainingLimits>();
  // A deck's limit applies to what its subdecks let through, so subdecks come first.
  for (const name of names.toSorted().reverse()) {
    const allowedByDeck = minRemaining(allowedBelow.get(name) ?? noTally, remaining.own(name));
    allowedCards.set(name, minRemaining(allowedByDeck, remaining.studied(name)));
    if (name === allDecks) continue;
    const above = parentDeckName(name) ?? allDecks;
    allowedBelow.set(above, sum(allowedBelow.get(above) ?? noTally, allowedByDeck));
  }
  return allowedCards;
}

/** Up to this many decks are read one by one. For more, the first cards of all decks are read at once. */
const maxSingleReads = 20;

/**
 * Returns a test whether the cards of a deck have to be selected as in a session to count them. Sums are
 * faster, but wrong if an answer buries other cards of its note, or if new cards wait until due reviews are
 * done.
 */
function isCountedByCard(decks: readonly DeckToday[]) {
  const burying = new Set(
    decks
      .filter((deck) => deck.buriesAfterNew || deck.buriesAfterReview)
      .flatMap(({ name }) => [...deckAndAbove(name), allDecks]),
  );
  return (name: string, tally: Tally, allowed: RemainingLimits) =>
    burying.has(name) ? allowed.new + allowed.review > 0 : allowed.new > 0 && allowed.review < tally.review;
}

const sum = (a: RemainingLimits, b: RemainingLimits): RemainingLimits => ({
  new: a.new + b.new,
  review: a.review + b.review,
});

function deckDue(tally: Tally, { new: newLeft, review: reviewsLeft }: RemainingLimits): DeckDue {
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
