import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { isStubborn } from "../../core/db/isStubborn";
import { loaded } from "../../core/state/loaded";

/** Misses in a card's first steps count, too. */
const stubbornCards = `SELECT id FROM cards WHERE ${isStubborn}
  UNION SELECT id FROM cards WHERE id IN (SELECT cid FROM revlog WHERE ease = 1 GROUP BY cid HAVING count(*) >= 3)`;

/**
 * Cards that are missed again and again. Nothing is done to them for that, unlike to a leech. Reads all that was ever
 * missed, so the first chart does not wait for it.
 */
export const stubbornCountProvider = loaded(async (get) => {
  get(collectionChangeCounter);
  const [row] = await get(appDatabaseProvider).runSelect<{ count: number }>(
    `SELECT count(*) AS count FROM (${stubbornCards})`,
  );
  return row!.count;
});
