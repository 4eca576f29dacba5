import { deckIdsWithDescendants } from "../../../core/db/DeckRepository";
import type { CollectionReader } from "../../../core/db/engine/AppDatabase";
import type { DeckId } from "../../../core/db/ids";
import { pileConditions } from "../../schedule/due";

export interface CardCounts {
  readonly total: number;
  /** In their learning steps, so they may be due again at once. */
  readonly learning: number;
  /** Never studied, also beyond the day's limit. */
  readonly new: number;
}

/** Counts the cards of a deck and its subdecks, or of all decks. */
export async function countCardsByState(reader: CollectionReader, deckId?: DeckId): Promise<CardCounts> {
  const decks = deckId === undefined ? undefined : await deckIdsWithDescendants(reader, deckId);
  const [counts] = await reader.runSelect<CardCounts>(
    `SELECT count(*) AS total, count(*) FILTER (WHERE ${pileConditions.learning}) AS learning,
       count(*) FILTER (WHERE ${pileConditions.new}) AS new FROM cards
     ${decks ? "WHERE did IN (SELECT value FROM json_each(?))" : ""}`,
    decks && [JSON.stringify(decks)],
  );
  return counts!;
}
