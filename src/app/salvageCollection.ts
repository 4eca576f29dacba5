import { AppLogger } from "../core/AppLogger";
import { copyCollectionAside } from "../core/db/device/backUpCollection";
import { mendCollection } from "../core/db/device/repairCollection";
import type { AppDatabase } from "../core/db/engine/AppDatabase";
import { inSpareRoom } from "../core/db/engine/reservedSpace";

/**
 * Salvages what can be read of a damaged collection. The damaged file is backed up first, for an expert who
 * may recover more. If the disk is too full for both, the backup is given up.
 *
 * @param lostDeck The name for decks whose own names are lost. A number is added.
 */
export async function keepTheRest(database: AppDatabase, lostDeck: string): Promise<void> {
  await copyCollectionAside(database, Date.now()).catch((error) =>
    AppLogger.warning("[Collection] The damaged collection could not be backed up", error),
  );
  await inSpareRoom(() => database.runJob(mendCollection, { lostDeck }));
  // The repair has made the file larger. Runs outside `inSpareRoom`, which would delete the backup for this.
  for (const sql of ["VACUUM", "PRAGMA wal_checkpoint(TRUNCATE)"])
    await database
      .runSelect(sql)
      .catch((error) =>
        AppLogger.warning("[Collection] The repaired collection could not be compacted", error),
      );
}
