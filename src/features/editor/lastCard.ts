import type { DeckId, NotetypeId } from "../../core/db/ids";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import type { CreateCardState } from "./CreateCardState";
import type { CreateCardParams } from "./pages";

const deckKey = "card_editor_deck";
const notetypeKey = "card_editor_notetype";

/** Remembers the deck, which the next new cards start with. */
export const rememberDeck = (store: PreferenceStore, { id }: { readonly id: DeckId }) =>
  store.set(deckKey, id);

export const lastDeck = (store: PreferenceStore) => store.getNumber(deckKey) as DeckId | undefined;

/** Remembers deck and note type, which the next new card starts with. */
export function rememberChoices(store: PreferenceStore, { selectedDeck, selectedNotetype }: CreateCardState) {
  if (selectedDeck) rememberDeck(store, selectedDeck);
  if (selectedNotetype) store.set(notetypeKey, selectedNotetype.id);
}

/** Adds the last card's deck and note type to the params of a new card, unless others were requested. */
export function withLastChoices(
  store: PreferenceStore,
  params: CreateCardParams,
): CreateCardParams & { readonly lastDeckId?: DeckId } {
  if (params.cardId !== undefined || params.noteId !== undefined) return params;
  return {
    deckId: params.deckId,
    lastDeckId: lastDeck(store),
    notetypeId: params.notetypeId ?? (store.getNumber(notetypeKey) as NotetypeId | undefined),
  };
}
