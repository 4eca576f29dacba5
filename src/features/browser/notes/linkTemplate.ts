import { ankiCard } from "../../../core/db/AnkiCard";
import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import { freeId } from "../../../core/db/engine/freeId";
import { inSeconds } from "../../../core/db/engine/inSeconds";
import { insertStatement } from "../../../core/db/engine/TableRow";
import type { CardId, DeckId, NoteId } from "../../../core/db/ids";
import { cardsTable } from "../../../core/db/tables";

interface TemplateLink {
  nid: NoteId;
  /** The template's. */
  ord: number;
  did: DeckId;
  now: number;
}

/** Makes the card that a template gives for a note, new, in a deck. A card that is there already stays as it is. */
export async function linkTemplate(transaction: DatabaseTransaction, { nid, ord, did, now }: TemplateLink) {
  const present = await transaction.runSelect("SELECT 1 FROM cards WHERE nid = ? AND ord = ?", [nid, ord]);
  if (present.length > 0) return;
  const id = await freeId<CardId>(transaction, [cardsTable], now);
  const mod = inSeconds(now);
  const { sql, params } = insertStatement(cardsTable, ankiCard({ id, nid, did, ord, mod, factor: 0 }));
  await transaction.runStatement(sql, params);
}
