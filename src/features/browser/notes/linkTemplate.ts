import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import type { DeckId, NoteId } from "../../../core/db/ids";
import { addCards, readStoredNote } from "../../../core/db/notes/noteWrites";
import { collectClozeOrdinals } from "../../../core/db/notetypes/collectClozeOrdinals";
import { cardTexts } from "../cards/cardTexts";

interface TemplateLink {
  nid: NoteId;
  /** The template's. */
  ord: number;
  did: DeckId;
  now: number;
}

/** Makes the card that a template gives for a note, new, in a deck. A card that is there already stays as it is. */
export async function linkTemplate(transaction: DatabaseTransaction, { nid, ord, did, now }: TemplateLink) {
  const stored = await readStoredNote(transaction, nid);
  if (stored?.cards.some((card) => card.ord === ord)) return;
  if (stored?.notetype && !collectClozeOrdinals(stored.fields, stored.notetype).includes(ord))
    throw new Refusal(cardTexts.frontEmpty);
  await addCards(transaction, { nid, ords: [ord], did, now, parts: { due: 0, factor: 0 } });
}
