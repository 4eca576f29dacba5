import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import type { CardId } from "../../core/db/ids";
import { atomFamily } from "../../core/state/atomFamily";
import { loaded } from "../../core/state/loaded";
import { loadCardItems } from "./loadCardItems";

/** A card that is reloaded after each change of the collection, so that edits show at once. */
export const cardItemProvider = atomFamily((cardId: CardId) =>
  loaded(async (get) => {
    get(collectionChangeCounter);
    const [item] = await loadCardItems(get(appDatabaseProvider), [cardId]);
    return item;
  }),
);
