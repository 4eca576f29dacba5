import type { CardId, DeckId, NoteId, NotetypeId } from "../../core/db/ids";
import { pageKey } from "../../core/ui/Navigator";

/**
 * Writes a new card, for a deck or of a note type where one is given, or changes the text of a card or note. True when
 * something was saved.
 */
export const cardEditorPage = pageKey<
  { cardId?: CardId; noteId?: NoteId; deckId?: DeckId; notetypeId?: NotetypeId },
  boolean
>("cardEditor");

/** While there is no editor, no page shows the way to it. */
export const hasCardEditor: boolean = false;
