import { wasLearnt } from "../../../core/db/AnkiCard";
import type { CollectionReader } from "../../../core/db/engine/AppDatabase";
import type { CardId, DeckId, NoteId } from "../../../core/db/ids";
import { deckAndAbove, isInDeckSubtree } from "../../../core/text/deckNames";
import {
  allDecks,
  type DeckToday,
  type Room,
  type RoomsToday,
  readDecksToday,
  roomsToday,
} from "../../schedule/decksToday";
import { endOfDay, pileConditions } from "../../schedule/due";
import { noLimit, type StudyLimits } from "../../schedule/StudyLimits";

/** Study beyond today's goal. */
export type ExtendedStudyMode = "reviewAhead" | "extraNewCards" | "cramMode" | "forgottenAndStarred";

export interface ExtendedStudyConfig {
  readonly mode: ExtendedStudyMode;
  /** For `reviewAhead`. */
  readonly aheadDays?: number;
  /** For `extraNewCards`. */
  readonly extraNewCount?: number;
}

export interface DaysStudy {
  /** Studied with the decks below it; none for all decks. */
  readonly deckId?: DeckId;
  /** Has no limits. */
  readonly extended?: ExtendedStudyConfig;
  readonly limits: StudyLimits;
  readonly now: number;
  /** From 0 up to 1. */
  readonly random: () => number;
}

export interface ScheduledCardBatch {
  readonly cardIds: readonly CardId[];
  /** What the limits kept back. */
  readonly remainingNewCount: number;
  readonly remainingReviewCount: number;
}

/** More than anybody studies in one go; a session holds the texts of all its cards. */
const longestPile = 1000;

/** Which cards are studied now, in order: learning steps first, then reviews, then new ones, each by its due time. */
export async function scheduleCards(
  reader: CollectionReader,
  { deckId, extended, limits, now, random }: DaysStudy,
): Promise<ScheduledCardBatch> {
  const allOfThem = await readDecksToday(reader, now);
  const top = allOfThem.find((deck) => deck.id === deckId);
  const decks = allOfThem.filter((deck) => deckId === undefined || (top && isInDeckSubtree(deck, top)));
  if (extended) {
    const cardIds = await readExtended(reader, { decks, top: top?.name ?? allDecks, extended, now });
    const chosen = extended.mode === "cramMode" ? shuffled(cardIds, random).slice(0, longestPile) : cardIds;
    return { cardIds: chosen, remainingNewCount: 0, remainingReviewCount: 0 };
  }
  const until = endOfDay(now);
  const rooms = roomsToday(allOfThem, limits);
  const learning = await readCards(reader, {
    decks,
    until,
    condition: pileConditions.learning,
    limit: longestPile,
  });
  const notes = notesApart(decks);
  learning.forEach(notes.keepApart);
  const study = { decks, until, rooms, top: top?.name ?? allDecks, notes };
  const reviews = await readWithinLimits(reader, { ...study, pile: "review" });
  const newCards = await readWithinLimits(reader, { ...study, pile: "new" });
  const waiting = await countWaiting(reader, { decks, until, apart: notes.apart });
  const countFree = (cards: readonly CardInLine[]) => cards.filter(({ nid }) => !notes.apart.has(nid)).length;
  return {
    cardIds: idsOf([...learning, ...reviews, ...newCards]),
    remainingNewCount: waiting.new - countFree(newCards),
    remainingReviewCount: waiting.review - countFree(reviews),
  };
}

interface ExtendedStudy {
  readonly decks: readonly DeckToday[];
  readonly top: string;
  readonly extended: ExtendedStudyConfig;
  readonly now: number;
}

async function readExtended(
  reader: CollectionReader,
  { decks, top, extended, now }: ExtendedStudy,
): Promise<CardId[]> {
  const { mode, aheadDays = 1, extraNewCount = 10 } = extended;
  if (mode === "extraNewCards") {
    const any = { new: noLimit, review: noLimit };
    const rooms = { own: () => any, studied: () => ({ ...any, new: extraNewCount }) };
    const study = { decks, until: endOfDay(now), rooms, top, notes: notesApart(decks) };
    return idsOf(await readWithinLimits(reader, { ...study, pile: "new" }));
  }
  const pile = {
    reviewAhead: { condition: pileConditions.review, limit: longestPile },
    cramMode: { condition: "queue >= 0", limit: -1 },
    forgottenAndStarred: {
      condition: "queue >= 0 AND (queue = 3 OR lapses >= 1 OR flags >= 1)",
      limit: longestPile,
    },
  }[mode];
  const until = endOfDay(now, mode === "reviewAhead" ? aheadDays : 0);
  return idsOf(await readCards(reader, { ...pile, decks, until }));
}

interface CardInLine {
  readonly id: CardId;
  readonly nid: NoteId;
  readonly did: DeckId;
  readonly type: number;
  readonly due: number;
}

const idsOf = (cards: readonly CardInLine[]) => cards.map((card) => card.id);

interface CardsToRead {
  readonly decks: readonly Pick<DeckToday, "id" | "isMixed">[];
  /** On rows of `cards`; `?1` is `until`. */
  readonly condition: string;
  readonly until: number;
  /** -1 for none. */
  readonly limit: number;
  readonly after?: Pick<CardInLine, "id" | "due">;
}

function readCards(
  reader: CollectionReader,
  { decks, condition, until, limit, after }: CardsToRead,
): Promise<CardInLine[]> {
  const place = placeInLine(decks);
  return reader.runSelect(
    `SELECT id, nid, did, type, ${place} AS due FROM cards
     WHERE ${inDecks} AND ${condition} ${after ? `AND (${place}, id) > (?4, ?5)` : ""}
     ORDER BY ${place}, id LIMIT ?3`,
    [until, listOf(decks), limit, ...(after ? [after.due, after.id] : [])],
  );
}

/**
 * Where a deck mixes its new cards, each has a place of its own that only looks like chance: whoever opens the session
 * again goes on in the same order. The places are small, like those of new cards in other decks.
 */
function placeInLine(decks: CardsToRead["decks"]): string {
  const mixed = decks.filter((deck) => deck.isMixed).map((deck) => deck.id);
  if (mixed.length === 0) return "due";
  const seed = "(id * 7919 % 1000003)";
  return `CASE WHEN queue = 0 AND did IN (${mixed.join(", ")}) THEN ${seed} * ${seed} % 1000003 % 5000 ELSE due END`;
}

const inDecks = "did IN (SELECT value FROM json_each(?2))";
const listOf = (decks: readonly Pick<DeckToday, "id">[]) => JSON.stringify(decks.map((deck) => deck.id));

interface NotesApart {
  /** Notes of which no other card comes today. */
  readonly apart: ReadonlySet<NoteId>;
  readonly keepApart: (card: CardInLine) => void;
}

/** An answer may postpone the other cards of its note: those must not take the place of cards that do come. */
function notesApart(decks: readonly DeckToday[]): NotesApart {
  const apart = new Set<NoteId>();
  const deckOf = new Map(decks.map((deck) => [deck.id, deck]));
  const keepApart = (card: CardInLine) => {
    const deck = deckOf.get(card.did);
    if (wasLearnt(card) ? deck?.postponesAfterReview : deck?.postponesAfterNew) apart.add(card.nid);
  };
  return { apart, keepApart };
}

interface LimitedPile {
  readonly decks: readonly DeckToday[];
  readonly until: number;
  readonly rooms: RoomsToday;
  /** The deck that is studied. */
  readonly top: string;
  readonly pile: keyof Room;
  readonly notes: NotesApart;
}

/** Where a deck below has reached its own limit, the cards of others take the place. */
async function readWithinLimits(
  reader: CollectionReader,
  { decks, until, rooms, top, pile, notes }: LimitedPile,
): Promise<readonly CardInLine[]> {
  // Every deck shares what is left of each limit above it.
  const left = new Map(decks.map(({ name }) => [name, rooms.own(name)[pile]]));
  left.set(top, rooms.studied(top)[pile]);
  const limitsOn = new Map(
    decks.map(({ id, name }) => [id, [...deckAndAbove(name), allDecks].filter((above) => left.has(above))]),
  );
  const isOpen = (id: DeckId) => limitsOn.get(id)!.every((name) => left.get(name)! > 0);
  const taken: CardInLine[] = [];
  for (let after: CardInLine | undefined; ; ) {
    const limit = left.get(top)!;
    const open = decks.filter((deck) => isOpen(deck.id));
    if (open.length === 0) return taken;
    const found = await readCards(reader, {
      decks: open,
      condition: pileConditions[pile],
      until,
      limit,
      after,
    });
    for (const card of found) {
      if (!isOpen(card.did) || notes.apart.has(card.nid)) continue;
      notes.keepApart(card);
      for (const name of limitsOn.get(card.did)!) left.set(name, left.get(name)! - 1);
      taken.push(card);
    }
    if (found.length < limit) return taken;
    after = found.at(-1);
  }
}

/** Without the notes that are kept apart. */
async function countWaiting(
  reader: CollectionReader,
  { decks, until, apart }: Pick<CardsToRead, "decks" | "until"> & Pick<NotesApart, "apart">,
): Promise<Room> {
  // The plus has it look up these few notes, and not all cards of the decks.
  const isApart = `nid IN (SELECT value FROM json_each(?3)) AND +${inDecks}`;
  const count = (pile: keyof Room) =>
    `(SELECT count(*) FROM cards WHERE ${inDecks} AND ${pileConditions[pile]})
     - (SELECT count(*) FROM cards WHERE ${isApart} AND ${pileConditions[pile]}) AS ${pile}`;
  const [waiting] = await reader.runSelect<Room>(`SELECT ${count("new")}, ${count("review")}`, [
    until,
    listOf(decks),
    JSON.stringify([...apart]),
  ]);
  return waiting!;
}

function shuffled<Item>(items: readonly Item[], random: () => number): Item[] {
  const mixed = [...items];
  for (let last = mixed.length - 1; last > 0; last -= 1) {
    const other = Math.floor(random() * (last + 1));
    [mixed[last], mixed[other]] = [mixed[other]!, mixed[last]!];
  }
  return mixed;
}
