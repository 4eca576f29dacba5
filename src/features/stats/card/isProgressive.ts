import type { RevlogEntry } from "../../../core/db/RevlogEntry";
import { intervalInDays } from "../intervalInDays";

/** Whether a review was progress: the next interval is at least as long as the last one. */
export function isProgressive({
  ease,
  ivl,
  lastIvl,
}: Pick<RevlogEntry, "ease" | "ivl" | "lastIvl">): boolean {
  if (ease === 1) return false;
  if (ivl > 0) return lastIvl < 1 || ivl >= intervalInDays(lastIvl);
  return ivl < 0 && lastIvl < 0 ? ivl <= lastIvl : ease >= 3;
}
