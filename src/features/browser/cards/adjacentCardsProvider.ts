import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { CardId } from "../../../core/db/ids";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";
import { type CardQuery, findCards } from "../findCards";

/** The cards before and after a card in a list. */
export const adjacentCardsProvider = atomFamily(({ cardId, query }: { cardId: CardId; query: CardQuery }) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const database = get(appDatabaseProvider);
    const [[previous], [next]] = await Promise.all([
      findCards(database, query, { limit: 1, before: cardId }),
      findCards(database, query, { limit: 1, after: cardId }),
    ]);
    return { previous, next };
  }),
);
