import type { CollectionReader } from "../../../core/db/engine/AppDatabase";
import type { CardId } from "../../../core/db/ids";
import type { RevlogEntry } from "../../../core/db/RevlogEntry";

/** All reviews of a card, the latest first. */
export function loadCardReviewLog(reader: CollectionReader, cardId: CardId): Promise<RevlogEntry[]> {
  return reader.runSelect<RevlogEntry>(
    `SELECT id, cid, usn, ease, ivl, last_ivl AS lastIvl, factor, time, type
     FROM revlog WHERE cid = ? ORDER BY id DESC`,
    [cardId],
  );
}
