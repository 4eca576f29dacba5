import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import { type DeckId, defaultDeckConfigId } from "../../core/db/ids";
import { addDays, dayOf, endOfStudyDay, startOfDay } from "../../core/text/days";
import { deckAndAbove } from "../../core/text/deckNames";
import { pileConditions } from "./due";
import { type LimitedDeck, newLimitFor, noLimit, reviewLimitFor, type StudyLimits } from "./StudyLimits";
import { type BuryOptions, buryOptionsSql } from "./siblings";

/** A deck without its subdecks. The numbers count different cards that were answered since local midnight. */
export interface DeckToday extends LimitedDeck, BuryOptions {
  readonly name: string;
  /** Cards of any kind, including those in learning steps. */
  readonly answered: number;
  /** Answered for the first time today. Without extra study, like `answeredReview`: the limits exclude it. */
  readonly answeredNew: number;
  readonly answeredReview: number;
  /** In learning steps, so they are due again. */
  readonly answeredAgain: number;
  /** Whether new cards come in random order, and not in the order in which they were added. */
  readonly isMixed: 0 | 1 | null;
}

/**
 * Counts the cards that were answered between `?1` and `?2`, the bounds of a local day. The upper bound
 * excludes entries from a time when the clock was ahead.
 *
 * A card that is still in learning steps the next day gets further log entries of type 0, but is no longer
 * new. It then has older entries, and more repetitions than entries of that day. Only both together are a
 * proof: a deck that was deleted and imported again still has its old log, and a card that was reset by
 * another program keeps its repetitions. Whether a new card counts towards the limits depends on its first
 * answer, which may be extra study.
 */
const answeredByDeck = `
  SELECT did, count(*) AS answered, sum(wasNew) AS answeredNew, sum(wasReview) AS answeredReview,
    sum(isLearning) AS answeredAgain
  FROM (
    SELECT cards.did, cards.${pileConditions.learning} AS isLearning,
      max(revlog.type = 0) AND (cards.reps <= count(*) OR NOT EXISTS (
        SELECT 1 FROM revlog AS earlier WHERE earlier.cid = revlog.cid AND earlier.id < ?1
      )) AND min(iif(revlog.is_extra, revlog.id, ?2)) > min(revlog.id) AS wasNew,
      max(revlog.type = 1 AND NOT revlog.is_extra) AS wasReview
    FROM revlog JOIN cards ON cards.id = revlog.cid
    WHERE revlog.id >= ?1 AND revlog.id < ?2
    GROUP BY revlog.cid
  ) GROUP BY did`;

/** SQL for a row of `decks`: the id of its preset of options, or of the default one. */
export const presetOfDeck = `coalesce(json_extract(
  CASE WHEN json_valid(CAST(decks.common AS TEXT)) THEN CAST(decks.common AS TEXT) END, '$.conf'
), ${defaultDeckConfigId})`;

const option = (path: string) => `json_extract(json, '$.${path}')`;

const optionsOfPreset = {
  newPerDay: option("newConfig.perDay"),
  reviewsPerDay: option("revConfig.perDay"),
  isMixed: `${option("newConfig.order")} = 1`,
  ...buryOptionsSql(option),
};

type Answered = Pick<DeckToday, "answered" | "answeredNew" | "answeredReview" | "answeredAgain">;

const nothingAnswered: Answered = { answered: 0, answeredNew: 0, answeredReview: 0, answeredAgain: 0 };

/** Reads all decks with their daily limits. A missing preset sets no limits. */
export async function readDecksToday<Counts = unknown>(
  reader: CollectionReader,
  now: number,
  /** Additional columns, in which `?1` is the end of today. */
  counts: readonly string[] = [],
): Promise<(DeckToday & Counts)[]> {
  const today = dayOf(now);
  const [decks, answered] = await Promise.all([
    reader.runSelect<Omit<DeckToday, keyof Answered> & Counts>(
      `WITH preset AS MATERIALIZED (
         SELECT id, ${Object.entries(optionsOfPreset)
           .map(([name, value]) => `${value} AS ${name}`)
           .join(", ")}
         FROM (SELECT id, CAST(config AS TEXT) AS json FROM deck_config) WHERE json_valid(json)
       )
       SELECT ${["decks.id", "name", ...Object.keys(optionsOfPreset), ...counts].join(", ")}
       FROM decks LEFT JOIN preset ON preset.id = ${presetOfDeck}`,
      counts.length > 0 ? [endOfStudyDay(now)] : [],
    ),
    reader.runSelect<Answered & { did: DeckId }>(answeredByDeck, [
      startOfDay(today),
      startOfDay(addDays(today, 1)),
    ]),
  ]);
  const byDeck = new Map(answered.map((row) => [row.did, row]));
  return decks.map((deck) => ({ ...nothingAnswered, ...byDeck.get(deck.id), ...deck }));
}

/** Stands for all decks together, in place of a deck's name. */
export const allDecks = "";

/** How many cards the limits still allow today. */
export type RemainingLimits = Readonly<Record<"new" | "review", number>>;

export const minRemaining = (a: RemainingLimits, b: RemainingLimits): RemainingLimits => ({
  new: Math.min(a.new, b.new),
  review: Math.min(a.review, b.review),
});

export interface RemainingByDeck {
  /** The answered cards of a deck and its subdecks, as far as they count towards the limits. */
  answered(name: string): RemainingLimits;
  /** What a deck's own limit still allows for the deck and its subdecks. */
  own(name: string): RemainingLimits;
  /** For a studied deck, or all of them. The global limit and those of all parent decks apply, too. */
  studied(name: string): RemainingLimits;
  /** Whether the learner wants any reviews of this deck: none of its limits is 0. */
  hasReviews(name: string): boolean;
}

export function remainingByDeck(decks: readonly DeckToday[], limits: StudyLimits): RemainingByDeck {
  const answered = new Map<string, RemainingLimits>();
  const answeredIn = (name: string) => answered.get(name) ?? { new: 0, review: 0 };
  for (const { name, answeredNew, answeredReview } of decks) {
    for (const above of [...deckAndAbove(name), allDecks]) {
      const sum = answeredIn(above);
      answered.set(above, { new: sum.new + answeredNew, review: sum.review + answeredReview });
    }
  }
  const remainingIn = (name: string, { new: newLimit, review }: RemainingLimits): RemainingLimits => ({
    new: Math.max(0, newLimit - answeredIn(name).new),
    review: Math.max(0, review - answeredIn(name).review),
  });
  const byName = new Map(decks.map((deck) => [deck.name, deck]));
  const withoutGeneral = { ...limits, globalNewLimit: noLimit, globalReviewLimit: noLimit };
  const limitOf = (name: string): RemainingLimits => {
    const deck = byName.get(name);
    return { new: newLimitFor(withoutGeneral, deck), review: reviewLimitFor(withoutGeneral, deck) };
  };
  const own = (name: string) => remainingIn(name, limitOf(name));
  const general = { new: limits.globalNewLimit, review: limits.globalReviewLimit };
  return {
    answered: answeredIn,
    own,
    studied: (name) => deckAndAbove(name).map(own).reduce(minRemaining, remainingIn(name, general)),
    hasReviews: (name) => deckAndAbove(name).map(limitOf).reduce(minRemaining, general).review > 0,
  };
}
