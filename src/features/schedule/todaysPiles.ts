import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { CardId, DeckId, NoteId } from "../../core/db/ids";
import { type Day, dayOf, daysBetween } from "../../core/text/days";
import { deckAndAbove } from "../../core/text/deckNames";
import { allDecks, type DeckToday, type Room, type RoomsToday } from "./decksToday";
import { pileConditions, type StudyPile } from "./due";
import { canWait, NotesApart } from "./siblings";

/** More than anybody studies in one go; a session holds the texts of all its cards. */
export const longestPile = 1000;

export interface CardInLine {
  readonly id: CardId;
  readonly nid: NoteId;
  readonly did: DeckId;
  readonly type: number;
  readonly due: number;
  readonly canWait: 0 | 1;
}

export interface StudiedDecks {
  /** Those that are studied. */
  readonly decks: readonly DeckToday[];
  /** The name of the one above them all, or `allDecks`. */
  readonly top: string;
  /** Of all decks there are. */
  readonly rooms: RoomsToday;
  /** `endOfStudyDay` of today. */
  readonly until: number;
}

export interface TodaysPiles {
  readonly learning: readonly CardInLine[];
  readonly review: readonly CardInLine[];
  readonly new: readonly CardInLine[];
  /** What the limits kept back. */
  countKeptBack(): Promise<Room>;
}

/**
 * What a session that starts now brings. New cards of a deck wait as long as a limit keeps due reviews of it back: they
 * would only make more reviews, while those that are there are forgotten.
 */
export async function readTodaysPiles(
  reader: CollectionReader,
  study: StudiedDecks,
  readPile = pileReader(reader),
): Promise<TodaysPiles> {
  const { decks, top, rooms, until } = study;
  const learning = await readPile({ pile: "learning", decks, top, until, limit: longestPile });
  const notes = new NotesApart();
  const optionsOf = new Map(decks.map((deck) => [deck.id, deck]));
  for (const card of learning) notes.add(card, optionsOf.get(card.did));

  const review = await readWithinLimits(readPile, { ...study, pile: "review", notes });
  const countLeftOf = (pile: keyof Room, { taken, isCut }: TakenCards) =>
    isCut ? countLeft(reader, { decks, until, pile, taken, notes }) : noneLeft;
  const reviewsLeft = await countLeftOf("review", review);
  const behind = new Set(
    decks.filter(({ id, name }) => reviewsLeft.has(id) && rooms.hasReviews(name)).map(courseOf),
  );
  const closed = new Set(decks.filter((deck) => behind.has(courseOf(deck))).map((deck) => deck.id));
  const newCards = await readWithinLimits(readPile, { ...study, pile: "new", notes, closed });
  return {
    learning,
    review: review.taken,
    new: newCards.taken,
    countKeptBack: async () => ({
      new: sum(await countLeftOf("new", newCards)),
      review: sum(reviewsLeft),
    }),
  };
}

const noneLeft: ReadonlyMap<DeckId, number> = new Map();

/** The name of the top-level deck that a deck lies in. */
const courseOf = ({ name }: DeckToday) => deckAndAbove(name).at(-1)!;

interface CardsToRead {
  readonly decks: readonly Pick<DeckToday, "id" | "isMixed">[];
  /** On rows of `cards`; `?1` is `until`. */
  readonly condition: string;
  readonly until: number;
  /** -1 for none. */
  readonly limit: number;
  readonly after?: Pick<CardInLine, "id" | "due">;
}

export function readCards(
  reader: CollectionReader,
  { decks, condition, until, limit, after }: CardsToRead,
): Promise<CardInLine[]> {
  const place = placeInLine(decks);
  return reader.runSelect(
    `SELECT id, nid, did, type, ${place} AS due, ${canWait} AS canWait FROM cards
     WHERE ${inDecks} AND ${condition} ${after ? `AND (${place}, id) > (?4, ?5)` : ""}
     ORDER BY ${place}, id LIMIT ?3`,
    [until, listOf(decks), limit, ...(after ? [after.due, after.id] : [])],
  );
}

/** The first cards of a pile of some decks, as they stand in line. */
export type ReadPile = (
  wanted: Omit<CardsToRead, "condition"> & Pick<StudiedDecks, "top"> & { readonly pile: StudyPile },
) => Promise<readonly CardInLine[]>;

export const pileReader =
  (reader: CollectionReader): ReadPile =>
  ({ pile, ...wanted }) =>
    readCards(reader, { ...wanted, condition: pileConditions[pile] });

/**
 * Where a deck mixes its new cards, each has a place of its own that only looks like chance: whoever opens the session
 * again goes on in the same order. The places are small, like those of new cards in other decks.
 */
export function placeInLine(decks: CardsToRead["decks"]): string {
  const mixed = decks.filter((deck) => deck.isMixed).map((deck) => deck.id);
  if (mixed.length === 0) return "due";
  const seed = "(id * 7919 % 1000003)";
  return `CASE WHEN queue = 0 AND did IN (${mixed.join(", ")}) THEN ${seed} * ${seed} % 1000003 % 5000 ELSE due END`;
}

const inDecks = "did IN (SELECT value FROM json_each(?2))";
export const listOf = (decks: readonly Pick<DeckToday, "id">[]) =>
  JSON.stringify(decks.map((deck) => deck.id));

interface LimitedPile extends StudiedDecks {
  readonly pile: keyof Room;
  readonly notes?: NotesApart;
  /** Decks of which no cards come. */
  readonly closed?: ReadonlySet<DeckId>;
}

interface TakenCards {
  readonly taken: readonly CardInLine[];
  /** A limit was reached, so there may be more. */
  readonly isCut: boolean;
}

/** Where a deck below has reached its own limit, the cards of others take the place. */
export async function readWithinLimits(
  readPile: ReadPile,
  { decks, until, rooms, top, pile, notes = new NotesApart(), closed }: LimitedPile,
): Promise<TakenCards> {
  // Every deck shares what is left of each limit above it.
  const left = new Map(decks.map(({ name }) => [name, rooms.own(name)[pile]]));
  left.set(top, rooms.studied(top)[pile]);
  const limitsOn = new Map(
    decks.map(({ id, name }) => [id, [...deckAndAbove(name), allDecks].filter((above) => left.has(above))]),
  );
  const optionsOf = new Map(decks.map((deck) => [deck.id, deck]));
  const isOpen = (id: DeckId) => !closed?.has(id) && limitsOn.get(id)!.every((name) => left.get(name)! > 0);
  const taken: CardInLine[] = [];
  const take = (card: CardInLine) => {
    notes.add(card, optionsOf.get(card.did));
    for (const name of limitsOn.get(card.did)!) left.set(name, left.get(name)! - 1);
    taken.push(card);
  };

  async function* readLine({ top: name, decks }: Line): AsyncGenerator<CardInLine> {
    for (let after: CardInLine | undefined; ; ) {
      const open = decks.filter((deck) => isOpen(deck.id));
      if (open.length === 0) return;
      const room = left.get(top)!;
      // More than its share, since others may have less: where new cards are mixed, each question looks at all of them.
      const limit = Math.min(room, 2 * Math.ceil(room / lines.length));
      const found = await readPile({ pile, decks: open, top: name, until, limit, after });
      for (const card of found) if (isOpen(card.did) && !notes.has(card)) yield card;
      if (found.length < limit) return;
      after = found.at(-1);
    }
  }
  const takesTurns = pile === "new" && top === allDecks;
  const lines = (takesTurns ? coursesInTurn(decks, until) : [{ top, decks }]).map((line) => ({
    cards: readLine(line),
    count: rooms.answered(line.top)[pile],
  }));
  while (lines.length > 0) {
    const next = lines.reduce((one, other) => (other.count < one.count ? other : one));
    const { value: card } = await next.cards.next();
    if (card) take(card);
    else lines.splice(lines.indexOf(next), 1);
    next.count += 1;
  }
  return { taken, isCut: !decks.every((deck) => isOpen(deck.id)) };
}

/** Decks whose cards stand in one line. */
type Line = Pick<StudiedDecks, "top" | "decks">;

const anyDay = "2000-01-01" as Day;

/**
 * The place of a new card says nothing beside those of another course. So a card comes of the course of which the fewest came
 * today, and each day another one begins.
 */
function coursesInTurn(decks: readonly DeckToday[], until: number): Line[] {
  const courses = new Map<string, DeckToday[]>();
  for (const deck of decks) {
    const course = courses.get(courseOf(deck));
    if (course) course.push(deck);
    else courses.set(courseOf(deck), [deck]);
  }
  const lines = [...courses].map(([top, decks]) => ({ top, decks }));
  const first = daysBetween(anyDay, dayOf(until * 1000)) % lines.length;
  return [...lines.slice(first), ...lines.slice(0, first)];
}

interface PileToCount extends Pick<CardsToRead, "decks" | "until"> {
  readonly pile: keyof Room;
  readonly taken: readonly CardInLine[];
  readonly notes: NotesApart;
}

/** How many cards of each deck are not taken, though nothing but a limit is in their way. */
async function countLeft(
  reader: CollectionReader,
  { decks, until, pile, taken, notes }: PileToCount,
): Promise<ReadonlyMap<DeckId, number>> {
  const rows = await reader.runSelect<{ did: DeckId; count: number }>(
    `SELECT value AS did, (SELECT count(*) FROM cards WHERE did = value AND ${pileConditions[pile]}) AS count
       FROM json_each(?2)
     UNION ALL
     -- The plus has it look up these few notes, and not all cards of the decks.
     SELECT did, -count(*) FROM cards
       WHERE nid IN (SELECT value FROM json_each(?3)) AND +${inDecks} AND ${pileConditions[pile]} AND ${canWait}
       GROUP BY did`,
    [until, listOf(decks), JSON.stringify([...notes.ids])],
  );
  const left = new Map<DeckId, number>();
  const add = (did: DeckId, count: number) => left.set(did, (left.get(did) ?? 0) + count);
  for (const { did, count } of rows) add(did, count);
  for (const card of taken) if (!notes.has(card)) add(card.did, -1);
  return new Map([...left].filter(([, count]) => count > 0));
}

const sum = (counts: ReadonlyMap<DeckId, number>) => [...counts.values()].reduce((a, b) => a + b, 0);
