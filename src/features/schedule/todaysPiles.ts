import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { CardId, DeckId, NoteId } from "../../core/db/ids";
import { type Day, dayOf, daysBetween } from "../../core/text/days";
import { deckAndAbove } from "../../core/text/deckNames";
import { allDecks, type DeckToday, type RemainingByDeck, type RemainingLimits } from "./decksToday";
import { pileConditions, type StudyPile } from "./due";
import { BuryingNotes, canWait } from "./siblings";

/** The maximum of cards in a pile, more than anybody studies at once. Sessions keep their texts in memory. */
export const maxPileLength = 1000;

export interface QueuedCard {
  readonly id: CardId;
  readonly nid: NoteId;
  readonly did: DeckId;
  readonly type: number;
  readonly due: number;
  readonly canWait: 0 | 1;
}

export interface StudiedDecks {
  readonly decks: readonly DeckToday[];
  /** The name of the deck above all of them, or `allDecks`. */
  readonly top: string;
  /** For all decks of the collection. */
  readonly remaining: RemainingByDeck;
  /** `endOfStudyDay` of today. */
  readonly until: number;
}

export interface TodaysPiles {
  readonly learning: readonly QueuedCard[];
  readonly review: readonly QueuedCard[];
  readonly new: readonly QueuedCard[];
  /** Counts what the limits hold back. */
  countKeptBack(): Promise<RemainingLimits>;
}

/**
 * Selects the cards of a session that starts now. As long as a limit holds back due reviews of a course, its
 * new cards have to wait. They would only lead to more reviews, while the learner forgets the existing cards.
 */
export async function readTodaysPiles(
  reader: CollectionReader,
  study: StudiedDecks,
  readPile = pileReader(reader),
): Promise<TodaysPiles> {
  const { decks, top, remaining, until } = study;
  const learning = await readPile({ pile: "learning", decks, top, until, limit: maxPileLength });
  const notes = new BuryingNotes();
  const optionsOf = new Map(decks.map((deck) => [deck.id, deck]));
  for (const card of learning) notes.add(card, optionsOf.get(card.did));

  const review = await readWithinLimits(readPile, { ...study, pile: "review", notes });
  const countLeftOf = (pile: keyof RemainingLimits, { cards, isLimitReached }: LimitedCards) =>
    isLimitReached ? countLeft(reader, { decks, until, pile, cards, notes }) : noneLeft;
  const reviewsLeft = await countLeftOf("review", review);
  const lateCourses = new Set(
    decks.filter(({ id, name }) => reviewsLeft.has(id) && remaining.hasReviews(name)).map(courseOf),
  );
  const closedDecks = new Set(decks.filter((deck) => lateCourses.has(courseOf(deck))).map((deck) => deck.id));
  const newCards = await readWithinLimits(readPile, { ...study, pile: "new", notes, closedDecks });
  return {
    learning,
    review: review.cards,
    new: newCards.cards,
    countKeptBack: async () => ({
      new: sum(await countLeftOf("new", newCards)),
      review: sum(reviewsLeft),
    }),
  };
}

const noneLeft: ReadonlyMap<DeckId, number> = new Map();

/** A course is a top-level deck with all its subdecks. This is its name. */
const courseOf = ({ name }: DeckToday) => deckAndAbove(name).at(-1)!;

interface CardsToRead {
  readonly decks: readonly Pick<DeckToday, "id" | "isMixed">[];
  /** SQL for rows of `cards`, in which `?1` is `until`. */
  readonly condition: string;
  readonly until: number;
  /** -1 for no limit. */
  readonly limit: number;
  readonly after?: Pick<QueuedCard, "id" | "due">;
}

export function readCards(
  reader: CollectionReader,
  { decks, condition, until, limit, after }: CardsToRead,
): Promise<QueuedCard[]> {
  const place = positionInPile(decks);
  return reader.runSelect(
    `SELECT id, nid, did, type, ${place} AS due, ${canWait} AS canWait FROM cards
     WHERE ${inDecks} AND ${condition} ${after ? `AND (${place}, id) > (?4, ?5)` : ""}
     ORDER BY ${place}, id LIMIT ?3`,
    [until, listOf(decks), limit, ...(after ? [after.due, after.id] : [])],
  );
}

/** Reads the first cards of a pile from some decks, in their order. */
export type ReadPile = (
  request: Omit<CardsToRead, "condition"> & Pick<StudiedDecks, "top"> & { readonly pile: StudyPile },
) => Promise<readonly QueuedCard[]>;

export const pileReader =
  (reader: CollectionReader): ReadPile =>
  ({ pile, ...request }) =>
    readCards(reader, { ...request, condition: pileConditions[pile] });

/**
 * SQL for a card's position in its pile. If a deck shuffles its new cards, their positions are pseudorandom,
 * but stay the same in the next session. They are as small as those of new cards in other decks.
 */
export function positionInPile(decks: CardsToRead["decks"]): string {
  const mixed = decks.filter((deck) => deck.isMixed).map((deck) => deck.id);
  if (mixed.length === 0) return "due";
  const seed = "(id * 7919 % 1000003)";
  return `CASE WHEN queue = 0 AND did IN (${mixed.join(", ")}) THEN ${seed} * ${seed} % 1000003 % 5000 ELSE due END`;
}

const inDecks = "did IN (SELECT value FROM json_each(?2))";
export const listOf = (decks: readonly Pick<DeckToday, "id">[]) =>
  JSON.stringify(decks.map((deck) => deck.id));

interface LimitedPile extends StudiedDecks {
  readonly pile: keyof RemainingLimits;
  readonly notes?: BuryingNotes;
  /** Decks whose cards are left out. */
  readonly closedDecks?: ReadonlySet<DeckId>;
}

interface LimitedCards {
  readonly cards: readonly QueuedCard[];
  /** Whether a limit was reached, so that there may be more. */
  readonly isLimitReached: boolean;
}

/** Selects cards up to the limits. If a subdeck has reached its own limit, cards of other decks follow. */
export async function readWithinLimits(
  readPile: ReadPile,
  { decks, until, remaining, top, pile, notes = new BuryingNotes(), closedDecks }: LimitedPile,
): Promise<LimitedCards> {
  // All decks below a limit share what is left of it.
  const remainingByName = new Map(decks.map(({ name }) => [name, remaining.own(name)[pile]]));
  remainingByName.set(top, remaining.studied(top)[pile]);
  const limitsOn = new Map(
    decks.map(({ id, name }) => [
      id,
      [...deckAndAbove(name), allDecks].filter((above) => remainingByName.has(above)),
    ]),
  );
  const optionsOf = new Map(decks.map((deck) => [deck.id, deck]));
  const isOpen = (id: DeckId) =>
    !closedDecks?.has(id) && limitsOn.get(id)!.every((name) => remainingByName.get(name)! > 0);
  const selected: QueuedCard[] = [];
  const select = (card: QueuedCard) => {
    notes.add(card, optionsOf.get(card.did));
    for (const name of limitsOn.get(card.did)!) remainingByName.set(name, remainingByName.get(name)! - 1);
    selected.push(card);
  };

  async function* readQueue({ top: name, decks }: DeckQueue): AsyncGenerator<QueuedCard> {
    for (let after: QueuedCard | undefined; ; ) {
      const open = decks.filter((deck) => isOpen(deck.id));
      if (open.length === 0) return;
      const allowed = remainingByName.get(top)!;
      // Reads more than an equal share, since other courses may have less. For shuffled cards, each query has
      // to go through all of them.
      const limit = Math.min(allowed, 2 * Math.ceil(allowed / queues.length));
      const found = await readPile({ pile, decks: open, top: name, until, limit, after });
      for (const card of found) if (isOpen(card.did) && !notes.has(card)) yield card;
      if (found.length < limit) return;
      after = found.at(-1);
    }
  }
  const isRoundRobin = pile === "new" && top === allDecks;
  const queues = (isRoundRobin ? coursesForRoundRobin(decks, until) : [{ top, decks }]).map((queue) => ({
    cards: readQueue(queue),
    count: remaining.answered(queue.top)[pile],
  }));
  while (queues.length > 0) {
    const next = queues.reduce((one, other) => (other.count < one.count ? other : one));
    const { value: card } = await next.cards.next();
    if (card) select(card);
    else queues.splice(queues.indexOf(next), 1);
    next.count += 1;
  }
  return { cards: selected, isLimitReached: !decks.every((deck) => isOpen(deck.id)) };
}

/** Decks whose cards form one queue. */
type DeckQueue = Pick<StudiedDecks, "top" | "decks">;

const anyDay = "2000-01-01" as Day;

/**
 * The positions of new cards cannot be compared between courses. So the next card comes from the course with
 * the fewest new cards today (round-robin), and each day another course is the first.
 */
function coursesForRoundRobin(decks: readonly DeckToday[], until: number): DeckQueue[] {
  const courses = new Map<string, DeckToday[]>();
  for (const deck of decks) {
    const course = courses.get(courseOf(deck));
    if (course) course.push(deck);
    else courses.set(courseOf(deck), [deck]);
  }
  const queues = [...courses].map(([top, decks]) => ({ top, decks }));
  const first = daysBetween(anyDay, dayOf(until * 1000)) % queues.length;
  return [...queues.slice(first), ...queues.slice(0, first)];
}

interface PileToCount extends Pick<CardsToRead, "decks" | "until"> {
  readonly pile: keyof RemainingLimits;
  readonly cards: readonly QueuedCard[];
  readonly notes: BuryingNotes;
}

/** Counts the cards of each deck that only a limit holds back. */
async function countLeft(
  reader: CollectionReader,
  { decks, until, pile, cards, notes }: PileToCount,
): Promise<ReadonlyMap<DeckId, number>> {
  const rows = await reader.runSelect<{ did: DeckId; count: number }>(
    `SELECT value AS did, (SELECT count(*) FROM cards WHERE did = value AND ${pileConditions[pile]}) AS count
       FROM json_each(?2)
     UNION ALL
     -- The plus turns off the index of did: SQLite then looks up these few notes, not all cards.
     SELECT did, -count(*) FROM cards
       WHERE nid IN (SELECT value FROM json_each(?3)) AND +${inDecks} AND ${pileConditions[pile]} AND ${canWait}
       GROUP BY did`,
    [until, listOf(decks), JSON.stringify([...notes.ids])],
  );
  const countsLeft = new Map<DeckId, number>();
  const add = (did: DeckId, count: number) => countsLeft.set(did, (countsLeft.get(did) ?? 0) + count);
  for (const { did, count } of rows) add(did, count);
  for (const card of cards) if (!notes.has(card)) add(card.did, -1);
  return new Map([...countsLeft].filter(([, count]) => count > 0));
}

const sum = (counts: ReadonlyMap<DeckId, number>) => [...counts.values()].reduce((a, b) => a + b, 0);
