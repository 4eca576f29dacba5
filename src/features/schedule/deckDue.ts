import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import { isMastered } from "../../core/db/masteredInterval";
import { deckAndAbove, parentDeckName } from "../../core/text/deckNames";
import { allDecks, type DeckToday, leastRoom, type Room, readDecksToday, roomsToday } from "./decksToday";
import { pileConditions, type StudyPile } from "./due";
import type { StudyLimits } from "./StudyLimits";

export interface PileCounts extends Readonly<Record<StudyPile, number>> {
  /** In their learning steps, or reviews of today. */
  readonly due: number;
}

/** The cards of a deck together with all decks below it. Every screen that counts cards reads this. */
export interface DeckDue {
  /** All cards, suspended ones too. */
  readonly total: number;
  /** Those that come back in weeks: `isMastered`. */
  readonly mastered: number;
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

const noCards = { learning: 0, review: 0, new: 0, due: 0 };

/** For a deck that is not there. */
export const nothingDue: DeckDue = {
  total: 0,
  mastered: 0,
  suspended: 0,
  answered: 0,
  available: noCards,
  remaining: noCards,
  target: 0,
};

/** Whole, from 0 to 100. */
export const masteredPercent = ({ mastered, total }: DeckDue) =>
  total < 1 ? 0 : Math.floor((mastered * 100) / total);

const noTally = {
  total: 0,
  mastered: 0,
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
  suspended: "queue = -1",
  ...pileConditions,
}).map(
  ([name, condition]) => `(SELECT count(*) FROM cards WHERE did = decks.id AND ${condition}) AS ${name}`,
);

const notesWith = (condition: string) =>
  `nid IN (SELECT nid FROM cards WHERE did IN (SELECT id FROM decks) AND (${condition}))`;

/**
 * Where the answer to one card postpones the others of its note, a session brings one of them: how many cards that
 * leaves. Nothing in all other decks. Nobody studies more in a day than are counted.
 *
 * @param repeated What comes before these, of cards that were learnt once.
 */
function countApart(pile: keyof Room, postpones: keyof DeckToday, repeated: string): string {
  return `iif(postponesAfterNew OR postponesAfterReview, (SELECT count(*) FROM (
    SELECT DISTINCT iif(${postpones}, nid, id) FROM cards
    WHERE did = decks.id AND ${pileConditions[pile]}
      AND NOT iif(postponesAfterNew, ${notesWith("queue = 1")}, 0)
      AND NOT iif(postponesAfterReview, ${notesWith(repeated)}, 0)
    LIMIT 9999
  )), NULL)`;
}

const apartCounts = [
  `${countApart("review", "postponesAfterReview", "queue = 3")} AS reviewsApart`,
  `${countApart("new", "postponesAfterNew", `queue = 3 OR ${pileConditions.review}`)} AS newApart`,
];
type ApartCounts = Readonly<Record<"reviewsApart" | "newApart", number | null>>;

/** By full name, or `allDecks`. A parent that is missing has an entry too. One query, however many decks there are. */
export async function loadDeckDue(
  reader: CollectionReader,
  { limits, now }: { limits: StudyLimits; now: number },
): Promise<ReadonlyMap<string, DeckDue>> {
  const decks = await readDecksToday<Tally & ApartCounts>(reader, now, [...counts, ...apartCounts]);
  const tallies = new Map([[allDecks, { ...noTally }]]);
  for (const deck of decks) {
    for (const name of [...deckAndAbove(deck.name), allDecks]) {
      const tally = tallies.get(name) ?? { ...noTally };
      for (const key of Object.keys(noTally) as (keyof Tally)[]) tally[key] += deck[key];
      tallies.set(name, tally);
    }
  }
  const rooms = roomsToday(decks, limits);
  // A deck passes on what its limit lets through, so those below come first.
  const passed = new Map<string, Room>(
    decks.map(({ name, newApart, reviewsApart, ...all }) => [
      name,
      { new: newApart ?? all.new, review: reviewsApart ?? all.review },
    ]),
  );
  const dues = new Map<string, DeckDue>();
  for (const name of [...tallies.keys()].sort().reverse()) {
    const through = leastRoom(passed.get(name) ?? noTally, rooms.own(name));
    const above = name === allDecks ? undefined : (parentDeckName(name) ?? allDecks);
    if (above !== undefined) passed.set(above, sum(passed.get(above) ?? noTally, through));
    dues.set(name, deckDue(tallies.get(name)!, leastRoom(through, rooms.studied(name))));
  }
  return dues;
}

const sum = (a: Room, b: Room): Room => ({ new: a.new + b.new, review: a.review + b.review });

function deckDue(tally: Tally, { new: newLeft, review: reviewsLeft }: Room): DeckDue {
  const { total, mastered, suspended, learning, review, new: newCards, answered, answeredAgain } = tally;
  const due = learning + reviewsLeft;
  return {
    total,
    mastered,
    suspended,
    answered,
    available: { learning, review, new: newCards, due: learning + review },
    remaining: { learning, review: reviewsLeft, new: newLeft, due },
    target: answered - answeredAgain + due + newLeft,
  };
}
