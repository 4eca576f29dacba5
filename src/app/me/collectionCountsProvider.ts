/*
 * Counts the cards and notes of the collection in one query.
 */
import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { loaded } from "../../core/state/loaded";

interface CollectionCounts {
  cards: number;
  notes: number;
}

export const collectionCountsProvider = loaded(async (get): Promise<CollectionCounts | undefined> => {
  // The value is not used: reading it makes the counts load again after a change.
  get(collectionChangeCounter);
  const [counts] = await get(appDatabaseProvider).runSelect<CollectionCounts>(
    "SELECT (SELECT count(*) FROM cards) AS cards, (SELECT count(*) FROM notes) AS notes",
  );
  return counts;
});
