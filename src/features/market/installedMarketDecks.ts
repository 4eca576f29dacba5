import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { DeckId } from "../../core/db/ids";
import type { MarketDeckId } from "../../core/net/contract/market";
import { loaded } from "../../core/state/loaded";

/** Installed copies of market decks, by the market's id. Other decks with the same name are not included. */
export const installedMarketDecks = loaded(async (get) => {
  get(collectionChangeCounter);
  const rows = await get(appDatabaseProvider).runSelect<{
    marketDeckId: MarketDeckId;
    id: DeckId;
    name: string;
  }>(
    `SELECT market_deck_id AS marketDeckId, decks.id, decks.name
     FROM deck_market_link JOIN decks ON decks.id = deck_id`,
  );
  return new Map(rows.map(({ marketDeckId, ...deck }) => [marketDeckId, deck]));
});
