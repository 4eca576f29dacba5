import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { DeckId } from "../../core/db/ids";
import { deckAndAbove } from "../../core/text/deckNames";
import { allDecks, type DeckToday } from "./decksToday";
import { pileConditions, type StudyPile } from "./due";
import { canWait } from "./siblings";
import { type CardInLine, listOf, pileReader, placeInLine, type ReadPile } from "./todaysPiles";

/** How many cards to read from each deck. Most sessions take fewer. */
const cardsPerDeck = 40;

/** The cards of one pile that were read so far, by deck name. Each deck includes its subdecks. */
interface Lines {
  readonly below: ReadonlyMap<string, readonly CardInLine[]>;
  /** The last card that was read from each deck that may have more. */
  readonly ends: ReadonlySet<CardInLine>;
}

/**
 * Reads piles of many decks and their parent decks. The first cards of every deck are read only once, for all
 * requests. Only requests for more cards need further queries.
 */
export function sharedPileReader(reader: CollectionReader, decks: readonly DeckToday[]): ReadPile {
  const lines: Partial<Record<StudyPile, Promise<Lines>>> = {};
  const readMore = pileReader(reader);
  return async (wanted) => {
    const { pile, top, until, limit, after } = wanted;
    lines[pile] ??= readLines(reader, { decks, until, pile });
    const { below, ends } = await lines[pile];
    const open = new Set(wanted.decks.map((deck) => deck.id));
    const found: CardInLine[] = [];
    for (const card of below.get(top) ?? []) {
      if (!open.has(card.did)) continue;
      if (!after || compare(card, after) > 0) found.push(card);
      if (found.length >= limit) break;
      if (ends.has(card)) return readMore(wanted);
    }
    return found;
  };
}

type Place = Pick<CardInLine, "due" | "id">;
const compare = (a: Place, b: Place) => a.due - b.due || a.id - b.id;

async function readLines(
  reader: CollectionReader,
  { decks, until, pile }: { decks: readonly DeckToday[]; until: number; pile: StudyPile },
): Promise<Lines> {
  // Two queries, since no index has the order of shuffled new cards.
  const groups = [true, false].map((isMixed) => decks.filter((deck) => Boolean(deck.isMixed) === isMixed));
  const read = groups.map((group) => {
    const place = placeInLine(group);
    return reader.runSelect<CardInLine>(
      `WITH deck AS (SELECT value FROM json_each(?2))
       SELECT id, nid, did, type, ${place} AS due, ${canWait} AS canWait FROM deck JOIN cards ON id IN (
         SELECT id FROM cards WHERE did = deck.value AND ${pileConditions[pile]} ORDER BY ${place}, id LIMIT ?3)`,
      [until, listOf(group), cardsPerDeck],
    );
  });
  const cards = (await Promise.all(read)).flat().sort(compare);
  const namesAbove = new Map(decks.map(({ id, name }) => [id, [...deckAndAbove(name), allDecks]]));
  const below = new Map<string, CardInLine[]>();
  const counts = new Map<DeckId, number>();
  const ends = new Set<CardInLine>();
  for (const card of cards) {
    const count = (counts.get(card.did) ?? 0) + 1;
    counts.set(card.did, count);
    if (count === cardsPerDeck) ends.add(card);
    for (const name of namesAbove.get(card.did)!) {
      const line = below.get(name);
      if (line) line.push(card);
      else below.set(name, [card]);
    }
  }
  return { below, ends };
}
