import { ankiCard } from "../../../core/db/AnkiCard";
import { ankiNote } from "../../../core/db/AnkiNote";
import { type CardId, defaultDeckId } from "../../../core/db/ids";
import { type AnkiNotetype, StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../core/db/setup/buildStockNotetypes";
import { DailyCardItem } from "../../cards/DailyCardItem";
import type { NoteListItem } from "../findNotes";

/** Builds the first card of a note for a list. The collection may not have such a card. */
export function noteCardItem({ id, mid, flds }: NoteListItem, notetype?: AnkiNotetype): DailyCardItem {
  return new DailyCardItem({
    card: ankiCard({ id: 0 as CardId, nid: id, did: defaultDeckId, ord: 0 }),
    note: ankiNote({ id, guid: "", mid, flds }),
    notetype: notetype ?? stockNotetypeForKind(StockKind.basic),
  });
}
