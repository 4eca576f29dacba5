import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { isStubborn } from "../../core/db/isStubborn";
import { loaded } from "../../core/state/loaded";

/** Misses in learning steps count, too. */
const stubbornCards = `SELECT id FROM cards WHERE ${isStubborn}
  UNION SELECT id FROM cards WHERE id IN (SELECT cid FROM revlog WHERE ease = 1 GROUP BY cid HAVING count(*) >= 3)`;

/**
 * The number of cards that are forgotten again and again. Unlike leeches, they are neither tagged nor
 * suspended. The query reads all missed reviews, so the first tab does not wait for it.
 */
export const stubbornCountProvider = loaded(async (get) => {
  get(collectionChangeCounter);
  const [row] = await get(appDatabaseProvider).runSelect<{ count: number }>(
    `SELECT count(*) AS count FROM (${stubbornCards})`,
  );
  return row!.count;
});
