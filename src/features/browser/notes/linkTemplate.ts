import type { DatabaseTransaction } from "../../../core/db/engine/AppDatabase";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import type { DeckId, NoteId } from "../../../core/db/ids";
import { addCards, readStoredNote } from "../../../core/db/notes/noteWrites";
import { collectClozeOrdinals } from "../../../core/db/notetypes/collectClozeOrdinals";
import { cardTexts } from "../cards/cardTexts";

interface TemplateLink {
  nid: NoteId;
  /** The number of the template, or of the blank. */
  ord: number;
  did: DeckId;
  now: number;
}

/** Adds the card that a template generates for a note, as a new card. An existing card stays unchanged. */
export async function linkTemplate(transaction: DatabaseTransaction, { nid, ord, did, now }: TemplateLink) {
  const stored = await readStoredNote(transaction, nid);
  if (stored?.cards.some((card) => card.ord === ord)) return;
  if (stored?.notetype && !collectClozeOrdinals(stored.fields, stored.notetype).includes(ord))
    throw new Refusal(cardTexts.frontEmpty);
  await addCards(transaction, { nid, ords: [ord], did, now, parts: { due: 0, factor: 0 } });
}
