import { type BatchItems, cardsOf } from "../../core/db/batchOperations";
import type { DatabaseTransaction } from "../../core/db/engine/AppDatabase";
import { inSeconds } from "../../core/db/engine/inSeconds";

/** Unsuspends cards. Each one continues where it was. */
export async function unsuspendItems(
  transaction: DatabaseTransaction,
  items: BatchItems,
  { now }: { now: number },
): Promise<void> {
  const { condition, ids } = cardsOf(items);
  await transaction.runStatement(
    `UPDATE cards SET queue = type, mod = ?2, usn = -1 WHERE ${condition} AND queue = -1`,
    [...ids, inSeconds(now)],
  );
}
