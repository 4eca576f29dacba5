import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import type { DeckId, NoteId } from "../../../core/db/ids";
import { addCards } from "../../../core/db/notes/noteWrites";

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
  await addCards(transaction, { nid, ords: [ord], did, now, parts: { due: 0, factor: 0 } });
}
