import { appDatabaseProvider, collectionChangeCounter } from "../../../core/db/appDatabaseProvider";
import type { CardId } from "../../../core/db/ids";
import { type Atom, atom } from "../../../core/state/atom";
import { loaded } from "../../../core/state/loaded";
import { pagedList } from "../../../core/state/pagedList";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { loadCardItems } from "../../cards/loadCardItems";
import { type CardQuery, countCards, findCards, findCardsAmong } from "../findCards";

/** The cards that match a query, page by page, with everything that is needed to show them. */
export const cardList = (query: Atom<CardQuery>) => ({
  ...pagedList({
    query,
    pageSize: 30,
    idOf: (item: DailyCardItem) => item.card.id,
    async load(get, query, { limit, after }: { limit: number; after?: DailyCardItem }) {
      get(collectionChangeCounter);
      const database = get(appDatabaseProvider);
      return loadCardItems(database, await findCards(database, query, { limit, after: after?.card.id }));
    },
    count: (get, query) => countCards(get(appDatabaseProvider), query),
  }),
  findAmong: atom(null, (get, _set, ids: readonly CardId[]) =>
    findCardsAmong(get(appDatabaseProvider), get(query), ids),
  ),
});

/** The ids of all cards that match a query, for "select all" on a page that shows them in several lists. */
export const cardIds = (query: Atom<CardQuery>) => ({
  list: loaded(async (get) => {
    get(collectionChangeCounter);
    return {
      items: await findCards(get(appDatabaseProvider), get(query), { limit: Number.MAX_SAFE_INTEGER }),
      hasMore: false,
    };
  }),
  idOf: (id: CardId) => id,
});

export type CardList = ReturnType<typeof cardList>;
