import { useState } from "react";
import { findDeckNode } from "../../../core/db/buildDeckTree";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { isBasic } from "../../../core/db/notetypes/notetypeKinds";
import { useAtomValue } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { deckListProvider } from "../../decks/deckListProvider";
import { type CreateCardState, hasReverseCard } from "../CreateCardState";
import { type Switched, selectNotetype, undoNotetypeSwitch } from "../selectNotetype";
import { texts } from "../texts";
import type { useCardForm } from "./useCardForm";

/** Gives the note another type, and remembers the one before as long as texts of it have no place in the new one. */
export function useNotetypeSwitch({ latest, change }: ReturnType<typeof useCardForm>) {
  const decks = useAtomValue(deckListProvider);
  const [switched, setSwitched] = useState<Switched & { before: CreateCardState }>();
  const show = (next: Switched, before: CreateCardState) => {
    setSwitched(next.dropped > 0 ? { ...next, before } : undefined);
    change(() => next.state);
  };
  return {
    /** How many texts have no place now. */
    dropped: switched?.dropped,
    select(notetype: AnkiNotetype) {
      // A save may have ended while the types were looked through.
      const state = latest();
      if (hasReverseCard(state) && isBasic(notetype)) return AppToast.info(texts.modeLocked);
      // Whoever looks through the types loses no text to one that had no place for it.
      const undone = switched && undoNotetypeSwitch(switched, switched.before, state);
      const before = undone?.dropped === 0 ? undone.state : state;
      const next = selectNotetype(before, notetype);
      const deck = findDeckNode(decks.roots, notetype.did)?.deck;
      const moves = state.noteId === undefined && !before.hasChosenDeck && deck;
      show(moves ? { ...next, state: { ...next.state, selectedDeck: deck } } : next, before);
    },
    undo() {
      const state = latest();
      if (switched) show(undoNotetypeSwitch(switched, switched.before, state), state);
    },
    forget: () => setSwitched(undefined),
  };
}
