import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import type { DeckId } from "../../../core/db/ids";
import type { MarketDeckId } from "../../../core/net/contract/market";

/** Links a deck to the market deck that it is a copy of. Replaces earlier links of both. */
export function saveMarketLink(collection: SqliteConnection, deckId: DeckId, marketDeckId: MarketDeckId) {
  const ids = [deckId, marketDeckId];
  collection.run("DELETE FROM deck_market_link WHERE deck_id = ?1 OR market_deck_id = ?2", ids);
  collection.run("INSERT INTO deck_market_link (deck_id, market_deck_id) VALUES (?1, ?2)", ids);
}
