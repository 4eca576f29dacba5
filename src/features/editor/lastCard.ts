import type { DeckId, NotetypeId } from "../../core/db/ids";
import type { PreferenceStore } from "../../platform/PreferenceStore";
import type { CreateCardState } from "./CreateCardState";
import type { CreateCardParams } from "./pages";

const deckKey = "card_editor_deck";
const notetypeKey = "card_editor_notetype";

/** The next cards go where the last ones went. */
export const rememberDeck = (store: PreferenceStore, { id }: { readonly id: DeckId }) =>
  store.set(deckKey, id);

export const lastDeck = (store: PreferenceStore) => store.getNumber(deckKey) as DeckId | undefined;

/** The next card begins like the last one. */
export function rememberChoices(store: PreferenceStore, { selectedDeck, selectedNotetype }: CreateCardState) {
  if (selectedDeck) rememberDeck(store, selectedDeck);
  if (selectedNotetype) store.set(notetypeKey, selectedNotetype.id);
}

/** What was asked for, and else what the learner chose for the last card. */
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
