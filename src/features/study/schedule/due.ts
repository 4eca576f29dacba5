import type { AnkiCard } from "../../../core/db/AnkiCard";
import type { CollectionReader } from "../../../core/db/engine/AppDatabase";
import { inSeconds } from "../../../core/db/engine/inSeconds";
import { type DeckId, defaultDeckConfigId } from "../../../core/db/ids";
import { addDays, dayOf, startOfDay } from "../../../core/text/days";
import { parentDeckName } from "../../../core/text/deckNames";
import { type LimitedDeck, newLimitFor, reviewLimitFor, type StudyLimits } from "./StudyLimits";

/**
 * What there is to study today. The session, the home tab and the deck lists all count with these functions, so that
 * they never disagree.
 */

/** Why a card is studied now. Suspended and buried cards belong to no pile. */
export type StudyPile = "learning" | "review" | "new";

/**
 * Each pile as a condition on rows of `cards`, where `?1` is the `endOfDay` of today. Cards in their learning steps are
 * always due. A review card is due on its local day, from midnight on: whoever studies a few minutes earlier than
 * yesterday would otherwise get it a day late. A small number is a day number out of an older collection and long past.
 */
export const pileConditions: Readonly<Record<StudyPile, string>> = {
  learning: "queue IN (1, 3)",
  review: "queue = 2 AND due < ?1",
  new: "queue = 0",
};

/** The first moment after the local day of `now`, or after one that is some days later; in epoch seconds, as `due` is. */
export function endOfDay(now: number, daysLater = 0): number {
  return inSeconds(startOfDay(addDays(dayOf(now), daysLater + 1)));
}

/** The same for a card at hand; `now` in epoch milliseconds, as everywhere. */
function studyPileOf({ queue, due }: Pick<AnkiCard, "queue" | "due">, now: number): StudyPile | undefined {
  if (queue === 0) return "new";
  if (queue === 1 || queue === 3) return "learning";
  return queue === 2 && due < endOfDay(now) ? "review" : undefined;
}

export function isDueNow(card: Pick<AnkiCard, "queue" | "due">, now: number): boolean {
  const pile = studyPileOf(card, now);
  return pile === "learning" || pile === "review";
}

export type PileCounts = Readonly<Record<StudyPile, number>>;

/** Different cards answered since local midnight. */
export interface AnsweredToday {
  /** Of any kind, also those in their learning steps. */
  readonly cards: number;
  /** Met today for the first time. */
  readonly new: number;
  readonly review: number;
}

/** How many cards the limits still let through today. */
export function remainingToday(
  answered: Pick<AnsweredToday, "new" | "review">,
  limits: StudyLimits,
  deck?: LimitedDeck,
): Record<"new" | "review", number> {
  return {
    new: Math.max(0, newLimitFor(limits, deck) - answered.new),
    review: Math.max(0, reviewLimitFor(limits, deck) - answered.review),
  };
}

/**
 * What was answered between `?2` and `?3`, the ends of a local day. A card that is still in its learning steps tomorrow
 * gets log rows of type 0 then too, but it is not new again. The end of the day matters where the clock once ran ahead.
 */
const answeredByDeck = `
  SELECT did, count(*) AS answered, sum(wasNew) AS answeredNew, sum(wasReview) AS answeredReview,
    sum(isLearning) AS answeredAgain
  FROM (
    SELECT cards.did, cards.${pileConditions.learning} AS isLearning,
      max(revlog.type = 0) AND NOT EXISTS (
        SELECT 1 FROM revlog AS earlier WHERE earlier.cid = revlog.cid AND earlier.id < ?2
      ) AS wasNew,
      max(revlog.type = 1) AS wasReview
    FROM revlog JOIN cards ON cards.id = revlog.cid
    WHERE revlog.id >= ?2 AND revlog.id < ?3
    GROUP BY revlog.cid
  ) GROUP BY did`;

function dayOfStudy(now: number): [endSeconds: number, start: number, end: number] {
  const today = dayOf(now);
  return [endOfDay(now), startOfDay(today), startOfDay(addDays(today, 1))];
}

/** For some decks together, or for all. */
export async function answeredToday(
  reader: CollectionReader,
  now: number,
  deckIds?: readonly DeckId[],
): Promise<AnsweredToday> {
  const rows = await reader.runSelect<Tally & { did: DeckId }>(answeredByDeck, dayOfStudy(now));
  const wanted = deckIds && new Set(deckIds);
  const tally = { ...nothing };
  for (const row of rows) if (wanted?.has(row.did) ?? true) add(tally, row);
  return answeredIn(tally);
}

/** A deck together with all decks below it. */
export interface DeckDue {
  /** All cards, suspended ones too. */
  readonly total: number;
  readonly answered: AnsweredToday;
  /** Due now, or new, whatever the limits say. */
  readonly available: PileCounts;
  /** What a session that starts now brings. */
  readonly remaining: PileCounts;
  /** The day's goal: all cards answered today or still to come, each once. So it stays while the learner works. */
  readonly target: number;
}

const nothing = {
  total: 0,
  learning: 0,
  review: 0,
  new: 0,
  answered: 0,
  answeredNew: 0,
  answeredReview: 0,
  /** Of those answered, the ones that are in their learning steps and so come up again. */
  answeredAgain: 0,
};
type Tally = typeof nothing;

/** In place of a deck's name: everything together. */
export const allDecks = "";

/**
 * The work of all decks at once, by full name: a parent that is missing has an entry too. One query,
 * however many decks there are.
 */
export async function loadDeckDue(
  reader: CollectionReader,
  { limits, now }: { limits: StudyLimits; now: number },
): Promise<ReadonlyMap<string, DeckDue>> {
  // Each count is one range of the index on deck, queue and due; sums over all cards take twice as long.
  const count = (condition: string) => `(SELECT count(*) FROM cards WHERE did = decks.id AND ${condition})`;
  const counts = Object.entries(pileConditions).map(([pile, condition]) => `${count(condition)} AS ${pile}`);
  const decks = await reader.runSelect<Tally & LimitedDeck & { name: string }>(
    `SELECT decks.id, name, newPerDay, reviewsPerDay, answered.*, ${count("1")} AS total, ${counts.join(", ")}
     FROM ${decksWithLimits} LEFT JOIN (${answeredByDeck}) AS answered ON answered.did = decks.id`,
    dayOfStudy(now),
  );
  const tallies = new Map<string, Tally>([[allDecks, { ...nothing }]]);
  const addTo = (name: string, deck: Tally) => {
    const tally = tallies.get(name) ?? { ...nothing };
    add(tally, deck);
    tallies.set(name, tally);
  };
  for (const deck of decks) {
    addTo(allDecks, deck);
    for (let name: string | undefined = deck.name; name !== undefined; name = parentDeckName(name))
      addTo(name, deck);
  }
  const byName = new Map(decks.map((deck) => [deck.name, deck]));
  return new Map(
    [...tallies].map(([name, tally]) => [name, deckDue(tally, { limits, deck: byName.get(name) })]),
  );
}

function deckDue(tally: Tally, { limits, deck }: { limits: StudyLimits; deck?: LimitedDeck }): DeckDue {
  const { total, learning, review, new: newCards } = tally;
  const answered = answeredIn(tally);
  const left = remainingToday(answered, limits, deck);
  const remaining = {
    learning,
    review: Math.min(review, left.review),
    new: Math.min(newCards, left.new),
  };
  return {
    total,
    answered,
    available: { learning, review, new: newCards },
    remaining,
    target: answered.cards - tally.answeredAgain + remaining.learning + remaining.review + remaining.new,
  };
}

/** For a row of `decks`: the preset of options that it names, or the usual one. */
export const presetOfDeck = `coalesce(json_extract(
  CASE WHEN json_valid(CAST(decks.common AS TEXT)) THEN CAST(decks.common AS TEXT) END, '$.conf'
), ${defaultDeckConfigId})`;

/** Decks beside the daily numbers of their options. A preset that is not stored sets no limit. */
const decksWithLimits = `decks LEFT JOIN (
  SELECT id, json_extract(json, '$.newConfig.perDay') AS newPerDay,
    json_extract(json, '$.revConfig.perDay') AS reviewsPerDay
  FROM (SELECT id, CAST(config AS TEXT) AS json FROM deck_config) WHERE json_valid(json)
) AS preset ON preset.id = ${presetOfDeck}`;

export async function readLimitedDeck(
  reader: CollectionReader,
  id: DeckId,
): Promise<LimitedDeck | undefined> {
  const [deck] = await reader.runSelect<LimitedDeck>(
    `SELECT decks.id, newPerDay, reviewsPerDay FROM ${decksWithLimits} WHERE decks.id = ?`,
    [id],
  );
  return deck;
}

const answeredIn = ({ answered, answeredNew, answeredReview }: Tally): AnsweredToday => ({
  cards: answered,
  new: answeredNew,
  review: answeredReview,
});

/** A deck without answers today has none of their numbers. */
function add(total: Tally, more: Partial<Record<keyof Tally, number | null>>) {
  for (const key of Object.keys(total) as (keyof Tally)[]) total[key] += more[key] ?? 0;
}
