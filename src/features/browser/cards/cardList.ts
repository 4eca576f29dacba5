import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { Atom } from "../../../core/state/atom";
import { pagedList } from "../../../core/state/pagedList";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { loadCardItems } from "../../cards/loadCardItems";
import { type CardQuery, countCards, findCards } from "../findCards";

/** The cards that a query finds, each with all that shows it. */
export const cardList = (query: Atom<CardQuery>, { pageSize = 30 } = {}) =>
  pagedList({
    query,
    pageSize,
    idOf: (item: DailyCardItem) => item.card.id,
    async load(get, query, { limit, after }: { limit: number; after?: DailyCardItem }) {
      get(collectionChangeCounter);
      const database = get(appDatabaseProvider);
      return loadCardItems(database, await findCards(database, query, { limit, after: after?.card.id }));
    },
    count: (get, query) => countCards(get(appDatabaseProvider), query),
  });

export type CardList = ReturnType<typeof cardList>;
