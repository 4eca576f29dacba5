import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { splitTags } from "../../core/db/tags";
import { loaded } from "../../core/state/loaded";

/** All tags in the collection, sorted. */
export const tagListProvider = loaded(async (get) => {
  get(collectionChangeCounter);
  const rows = await get(appDatabaseProvider).runSelect<{ tags: string }>(
    "SELECT DISTINCT tags FROM notes WHERE tags != ''",
  );
  return [...new Set(rows.flatMap(({ tags }) => splitTags(tags)))].sort();
});
