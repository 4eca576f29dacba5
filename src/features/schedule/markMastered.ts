import { type BatchItems, cardsOf } from "../../core/db/batchOperations";
import type { DatabaseTransaction } from "../../core/db/engine/AppDatabase";
import { inSeconds } from "../../core/db/engine/inSeconds";
import { masteredInterval } from "../../core/db/masteredInterval";

/**
 * Marks cards as known, so that they are only reviewed from now on. Cards with a longer interval keep it.
 * Others lose their stored memory state, which would underestimate them.
 */
export async function markMastered(
  transaction: DatabaseTransaction,
  items: BatchItems,
  { now }: { now: number },
): Promise<void> {
  const { condition, ids } = cardsOf(items);
  await transaction.runStatement(
    `UPDATE cards SET type = 2, queue = 2, mod = ?2, ivl = max(ivl, ?3),
       due = CASE WHEN ivl < ?3 THEN ?4 ELSE due END,
       data = CASE WHEN ivl < ?3 AND json_valid(data) THEN json_remove(data, '$.s', '$.d', '$.step') ELSE data END
     WHERE ${condition}`,
    [...ids, inSeconds(now), masteredInterval, inSeconds(now) + masteredInterval * 86_400],
  );
}
