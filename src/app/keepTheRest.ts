import { AppLogger } from "../core/AppLogger";
import { copyCollectionAside } from "../core/db/device/copyCollectionAside";
import { mendCollection } from "../core/db/device/mendCollection";
import type { AppDatabase } from "../core/db/engine/AppDatabase";
import { inSpareRoom } from "../core/db/engine/spareRoom";

/**
 * Goes on with what can be read of a damaged collection. As it was, it stays on the device, for whoever can mend more. Where
 * there is not enough room for both, studying goes first.
 *
 * @param lostDeck So are decks called whose names are lost, with a number.
 */
export async function keepTheRest(database: AppDatabase, lostDeck: string): Promise<void> {
  await copyCollectionAside(database, Date.now()).catch((error) =>
    AppLogger.warning("[Collection] There is no copy of the damaged one", error),
  );
  await inSpareRoom(() => database.runJob(mendCollection, { lostDeck }));
  // The file has grown by the pages of what was damaged. No copy is given up for that.
  for (const sql of ["VACUUM", "PRAGMA wal_checkpoint(TRUNCATE)"])
    await database
      .runSelect(sql)
      .catch((error) => AppLogger.warning("[Collection] Its files stay larger than they need be", error));
}
