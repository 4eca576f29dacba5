import { deckIdsWithDescendants } from "../../../core/db/DeckRepository";
import type { CollectionReader } from "../../../core/db/engine/AppDatabase";
import type { CardId, DeckId } from "../../../core/db/ids";
import { answeredToday, endOfDay, pileConditions, readLimitedDeck, remainingToday } from "../schedule/due";
import { noLimit, type StudyLimits } from "../schedule/StudyLimits";

/** Study beyond today's goal. */
export type ExtendedStudyMode = "reviewAhead" | "extraNewCards" | "cramMode" | "forgottenAndStarred";

export interface ExtendedStudyConfig {
  readonly mode: ExtendedStudyMode;
  /** For `reviewAhead`. */
  readonly aheadDays?: number;
  /** For `extraNewCards`. */
  readonly extraNewCount?: number;
}

export interface CardsToSchedule {
  readonly deckIds: readonly DeckId[];
  readonly now: number;
  readonly extended?: ExtendedStudyConfig;
  /** 0 lets no card through. Extended study has no limits. */
  readonly newLimit?: number;
  readonly reviewLimit?: number;
  /** From 0 up to 1. */
  readonly random: () => number;
}

export interface ScheduledCardBatch {
  readonly cardIds: readonly CardId[];
  /** What the limits kept back. */
  readonly remainingNewCount: number;
  readonly remainingReviewCount: number;
}

interface Pile {
  /** On rows of `cards`; `?1` is the end of the last day whose reviews count as due, in epoch seconds. */
  condition: string;
  limit: number;
}

/** More than anybody studies in one go; a session holds the texts of all its cards. */
const longestPile = 1000;

const inDecks = "did IN (SELECT value FROM json_each(?2))";

export interface DaysStudy {
  /** Studied with the decks below it; none for all decks. */
  readonly deckId?: DeckId;
  readonly extended?: ExtendedStudyConfig;
  readonly limits: StudyLimits;
  readonly now: number;
  readonly random: () => number;
}

/** The cards that a session which starts now brings: what the limits and the day's answers leave. */
export async function scheduleToday(
  reader: CollectionReader,
  { deckId, limits, ...study }: DaysStudy,
): Promise<ScheduledCardBatch> {
  const [deckIds, deck] = await Promise.all([
    deckId === undefined ? readDeckIds(reader) : deckIdsWithDescendants(reader, deckId),
    deckId === undefined ? undefined : readLimitedDeck(reader, deckId),
  ]);
  const left = remainingToday(await answeredToday(reader, study.now, deckIds), limits, deck);
  return scheduleCards(reader, { ...study, deckIds, newLimit: left.new, reviewLimit: left.review });
}

async function readDeckIds(reader: CollectionReader): Promise<DeckId[]> {
  return (await reader.runSelect<{ id: DeckId }>("SELECT id FROM decks")).map((deck) => deck.id);
}

/** Which cards are studied now, in order: learning steps first, then reviews, then new ones, each by its due time. */
export async function scheduleCards(
  reader: CollectionReader,
  { deckIds, now, extended, newLimit = noLimit, reviewLimit = noLimit, random }: CardsToSchedule,
): Promise<ScheduledCardBatch> {
  const decks = JSON.stringify(deckIds);
  if (extended) {
    const until = endOfDay(now, extended.mode === "reviewAhead" ? (extended.aheadDays ?? 1) : 0);
    const cardIds = await readPiles(reader, { piles: [extendedPile(extended)], until, decks });
    const chosen = extended.mode === "cramMode" ? shuffled(cardIds, random).slice(0, longestPile) : cardIds;
    return { cardIds: chosen, remainingNewCount: 0, remainingReviewCount: 0 };
  }
  const piles: readonly Pile[] = [
    { condition: pileConditions.learning, limit: longestPile },
    { condition: pileConditions.review, limit: reviewLimit },
    { condition: pileConditions.new, limit: newLimit },
  ];
  const count = (pile: "new" | "review") =>
    `(SELECT count(*) FROM cards WHERE ${inDecks} AND ${pileConditions[pile]}) AS ${pile}`;
  const until = endOfDay(now);
  const [cardIds, [waiting]] = await Promise.all([
    readPiles(reader, { piles, until, decks }),
    reader.runSelect<Record<"new" | "review", number>>(`SELECT ${count("new")}, ${count("review")}`, [
      until,
      decks,
    ]),
  ]);
  return {
    cardIds,
    remainingNewCount: Math.max(0, waiting!.new - newLimit),
    remainingReviewCount: Math.max(0, waiting!.review - reviewLimit),
  };
}

function extendedPile({ mode, extraNewCount = 10 }: ExtendedStudyConfig): Pile {
  switch (mode) {
    case "reviewAhead":
      return { condition: pileConditions.review, limit: longestPile };
    case "extraNewCards":
      return { condition: pileConditions.new, limit: extraNewCount };
    case "cramMode":
      return { condition: "queue >= 0", limit: noLimit };
    case "forgottenAndStarred":
      return { condition: "queue >= 0 AND (queue = 3 OR lapses >= 1 OR flags >= 1)", limit: longestPile };
  }
}

/** Each pile is cut by itself, so that a long one never hides the others. */
async function readPiles(
  reader: CollectionReader,
  { piles, until, decks }: { piles: readonly Pile[]; until: number; decks: string },
): Promise<CardId[]> {
  const selects = piles.map(
    ({ condition }, index) =>
      `SELECT * FROM (SELECT id FROM cards WHERE ${inDecks} AND ${condition} ORDER BY due, id LIMIT ?${index + 3})`,
  );
  // SQLite takes -1 for no limit.
  const limits = piles.map(({ limit }) => (limit === noLimit ? -1 : limit));
  const rows = await reader.runSelect<{ id: CardId }>(selects.join(" UNION ALL "), [until, decks, ...limits]);
  return rows.map((row) => row.id);
}

function shuffled<Item>(items: readonly Item[], random: () => number): Item[] {
  const mixed = [...items];
  for (let last = mixed.length - 1; last > 0; last -= 1) {
    const other = Math.floor(random() * (last + 1));
    [mixed[last], mixed[other]] = [mixed[other]!, mixed[last]!];
  }
  return mixed;
}
