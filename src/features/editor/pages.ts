import type { CardId, DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/navigator/Navigator";

/** A card or note to edit; without one, where and how a new one begins. */
export interface CreateCardParams {
  readonly cardId?: CardId;
  readonly noteId?: NoteId;
  readonly deckId?: DeckId;
  readonly notetypeId?: NotetypeId;
}

/** Writes a new card, or changes one. True when something was saved. */
export const cardEditorPage = pageKey<CreateCardParams, boolean>("cardEditor");

/** While there is no editor, no page shows the way to it. */
export const hasCardEditor: boolean = false;
