import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { CardId, DeckId, NoteId } from "../../core/db/ids";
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
  /** `endOfDay` of today. */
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
  const courseOf = (deck: DeckToday) => deckAndAbove(deck.name).at(-1);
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
  for (let after: CardInLine | undefined; ; ) {
    const limit = left.get(top)!;
    const open = decks.filter((deck) => isOpen(deck.id));
    if (open.length === 0) return { taken, isCut: true };
    const found = await readPile({ pile, decks: open, top, until, limit, after });
    for (const card of found) {
      if (!isOpen(card.did) || notes.has(card)) continue;
      notes.add(card, optionsOf.get(card.did));
      for (const name of limitsOn.get(card.did)!) left.set(name, left.get(name)! - 1);
      taken.push(card);
    }
    if (found.length < limit) return { taken, isCut: !decks.every((deck) => isOpen(deck.id)) };
    after = found.at(-1);
  }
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
