import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { DeckId } from "../../core/db/ids";
import { deckAndAbove } from "../../core/text/deckNames";
import { allDecks, type DeckToday } from "./decksToday";
import { pileConditions, type StudyPile } from "./due";
import { canWait } from "./siblings";
import { listOf, pileReader, positionInPile, type QueuedCard, type ReadPile } from "./todaysPiles";

/** How many cards to read from each deck. Most sessions take fewer. */
const cardsPerDeck = 40;

/** The cards of one pile that were read so far, by deck name. Each deck includes its subdecks. */
interface LoadedPile {
  readonly below: ReadonlyMap<string, readonly QueuedCard[]>;
  /** The last card that was read from each deck that may have more. */
  readonly ends: ReadonlySet<QueuedCard>;
}

/**
 * Reads piles of many decks and their parent decks. The first cards of every deck are read only once, for all
 * requests. Only requests for more cards need further queries.
 */
export function sharedPileReader(reader: CollectionReader, decks: readonly DeckToday[]): ReadPile {
  const loadedPiles: Partial<Record<StudyPile, Promise<LoadedPile>>> = {};
  const readMore = pileReader(reader);
  return async (request) => {
    const { pile, top, until, limit, after } = request;
    loadedPiles[pile] ??= loadPile(reader, { decks, until, pile });
    const { below, ends } = await loadedPiles[pile];
    const open = new Set(request.decks.map((deck) => deck.id));
    const found: QueuedCard[] = [];
    for (const card of below.get(top) ?? []) {
      if (!open.has(card.did)) continue;
      if (!after || compare(card, after) > 0) found.push(card);
      if (found.length >= limit) break;
      if (ends.has(card)) return readMore(request);
    }
    return found;
  };
}

type Place = Pick<QueuedCard, "due" | "id">;
const compare = (a: Place, b: Place) => a.due - b.due || a.id - b.id;

async function loadPile(
  reader: CollectionReader,
  { decks, until, pile }: { decks: readonly DeckToday[]; until: number; pile: StudyPile },
): Promise<LoadedPile> {
  // Two queries, since no index has the order of shuffled new cards.
  const groups = [true, false].map((isMixed) => decks.filter((deck) => Boolean(deck.isMixed) === isMixed));
  const read = groups.map((group) => {
    const place = positionInPile(group);
    return reader.runSelect<QueuedCard>(
      `WITH deck AS (SELECT value FROM json_each(?2))
       SELECT id, nid, did, type, ${place} AS due, ${canWait} AS canWait FROM deck JOIN cards ON id IN (
         SELECT id FROM cards WHERE did = deck.value AND ${pileConditions[pile]} ORDER BY ${place}, id LIMIT ?3)`,
      [until, listOf(group), cardsPerDeck],
    );
  });
  const cards = (await Promise.all(read)).flat().sort(compare);
  const namesAbove = new Map(decks.map(({ id, name }) => [id, [...deckAndAbove(name), allDecks]]));
  const below = new Map<string, QueuedCard[]>();
  const counts = new Map<DeckId, number>();
  const ends = new Set<QueuedCard>();
  for (const card of cards) {
    const count = (counts.get(card.did) ?? 0) + 1;
    counts.set(card.did, count);
    if (count === cardsPerDeck) ends.add(card);
    for (const name of namesAbove.get(card.did)!) {
      const cardsBelow = below.get(name);
      if (cardsBelow) cardsBelow.push(card);
      else below.set(name, [card]);
    }
  }
  return { below, ends };
}
