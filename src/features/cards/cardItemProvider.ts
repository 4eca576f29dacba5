import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { CardId } from "../../core/db/ids";
import { keyed } from "../../core/state/keyed";
import { loaded } from "../../core/state/loaded";
import { loadCardItems } from "./loadCardItems";

/** One card as it is now: an edit shows at once. */
export const cardItemProvider = keyed((cardId: CardId) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const [item] = await loadCardItems(get(appDatabaseProvider), [cardId]);
    return item;
  }),
);
