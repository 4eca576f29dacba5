import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { CollectionReader, DatabaseTransaction } from "../../core/db/engine/AppDatabase";
import type { DeckId } from "../../core/db/ids";
import { keyed } from "../../core/state/keyed";
import { loaded } from "../../core/state/loaded";

/** Which deck of the collection came from which deck of the market. */
export const DeckMarketLinkStore = {
  async findLocalDeckId(reader: CollectionReader, marketDeckId: number): Promise<DeckId | undefined> {
    const [row] = await reader.runSelect<{ id: DeckId }>(
      `SELECT decks.id FROM deck_market_link JOIN decks ON decks.id = deck_id WHERE market_deck_id = ?`,
      [marketDeckId],
    );
    return row?.id;
  },

  /** Both sides have one link at most; an older one of either goes. */
  async saveLink(
    transaction: DatabaseTransaction,
    { deckId, marketDeckId }: { deckId: DeckId; marketDeckId: number },
  ) {
    const ids = [deckId, marketDeckId];
    await transaction.runStatement(
      "DELETE FROM deck_market_link WHERE deck_id = ?1 OR market_deck_id = ?2",
      ids,
    );
    await transaction.runStatement(
      "INSERT INTO deck_market_link (deck_id, market_deck_id) VALUES (?1, ?2)",
      ids,
    );
  },
};

/** The learner's own copy of a market deck. A deck that only has the same name is not one. */
export const installedMarketDeckProvider = keyed((marketDeckId: string) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const id = Number.parseInt(marketDeckId, 10);
    return id > 0
      ? ((await DeckMarketLinkStore.findLocalDeckId(get(appDatabaseProvider), id)) ?? null)
      : null;
  }),
);
