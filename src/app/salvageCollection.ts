import { AppLogger } from "../core/AppLogger";
import { backUpCollection } from "../core/db/device/backUpCollection";
import { repairCollection } from "../core/db/device/repairCollection";
import type { AppDatabase } from "../core/db/engine/AppDatabase";
import { withReservedSpace } from "../core/db/engine/reservedSpace";

/**
 * Salvages what can be read of a damaged collection. The damaged file is backed up first, for an expert who
 * may recover more. If the disk is too full for both, the backup is given up.
 *
 * @param lostDeck The name for decks whose own names are lost. A number is added.
 */
export async function salvageCollection(database: AppDatabase, lostDeck: string): Promise<void> {
  await backUpCollection(database, Date.now()).catch((error) =>
    AppLogger.warning("[Collection] The damaged collection could not be backed up", error),
  );
  await withReservedSpace(() => database.runJob(repairCollection, { lostDeck }));
  // The repair has made the file larger. Runs outside `withReservedSpace`, which would delete the backup for this.
  for (const sql of ["VACUUM", "PRAGMA wal_checkpoint(TRUNCATE)"])
    await database
      .runSelect(sql)
      .catch((error) =>
        AppLogger.warning("[Collection] The repaired collection could not be compacted", error),
      );
}
