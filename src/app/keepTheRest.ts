import { AppLogger } from "../core/AppLogger";
import type { AppDatabase } from "../core/db/engine/AppDatabase";
import { troubleOf } from "../core/db/engine/DatabaseError";
import { copyCollectionAside } from "../core/db/setup/copyCollectionAside";
import { mendCollection } from "../core/db/setup/mendCollection";
import { giveUpSpareRoom } from "../platform/spareRoom";

/**
 * Goes on with what can be read of a damaged collection. As it was, it stays on the device, for whoever can mend more. Where
 * there is not enough room for both, studying goes first.
 *
 * @param lostDeck So are decks called whose names are lost, with a number.
 */
export async function keepTheRest(database: AppDatabase, lostDeck: string): Promise<void> {
  const mend = () => database.runJob(mendCollection, { lostDeck });
  const removeCopy = await copyCollectionAside(database, Date.now()).catch((error) =>
    AppLogger.warning("[Collection] There is no copy of the damaged one", error),
  );
  await mend().catch(async (error) => {
    if (troubleOf(error) !== "full") throw error;
    await removeCopy?.();
    await giveUpSpareRoom();
    await mend();
  });
}
