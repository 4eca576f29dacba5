import { findDeckNode } from "../../../core/db/buildDeckTree";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { isBasic } from "../../../core/db/notetypes/notetypeKinds";
import { useAtomValue } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { deckListProvider } from "../../decks/deckListProvider";
import { hasReverseCard } from "../CreateCardState";
import { selectNotetype } from "../selectNotetype";
import { texts } from "../texts";
import type { useCardForm } from "./useCardForm";

/** Returns the function that changes the note type. A new note moves to the type's own deck. */
export function useNotetypeSwitch({ latest, change }: ReturnType<typeof useCardForm>) {
  const decks = useAtomValue(deckListProvider);
  return (notetype: AnkiNotetype) => {
    // A save may have finished while the learner was choosing.
    const state = latest();
    if (hasReverseCard(state) && isBasic(notetype)) return AppToast.info(texts.modeLocked);
    const deck = findDeckNode(decks.roots, notetype.did)?.deck;
    const moves = state.noteId === undefined && !state.hasChosenDeck && deck;
    change(() => ({ ...selectNotetype(state, notetype), ...(moves && { selectedDeck: deck }) }));
  };
}
