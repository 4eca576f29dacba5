import { useState } from "react";
import { findDeckNode } from "../../../core/db/buildDeckTree";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { isBasic } from "../../../core/db/notetypes/notetypeKinds";
import { useAtomValue } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import { deckListProvider } from "../../decks/deckListProvider";
import { type CreateCardState, hasReverseCard } from "../CreateCardState";
import { type NotetypeSwitch, selectNotetype, undoNotetypeSwitch } from "../selectNotetype";
import { texts } from "../texts";
import type { useCardForm } from "./useCardForm";

/** Changes the note type. If some texts have no field in the new type, the change can be undone. */
export function useNotetypeSwitch({ latest, change }: ReturnType<typeof useCardForm>) {
  const decks = useAtomValue(deckListProvider);
  const [lastSwitch, setLastSwitch] = useState<NotetypeSwitch & { before: CreateCardState }>();
  const show = (next: NotetypeSwitch, before: CreateCardState) => {
    setLastSwitch(next.droppedCount > 0 ? { ...next, before } : undefined);
    change(() => next.state);
  };
  return {
    /** How many texts have no field now. */
    droppedCount: lastSwitch?.droppedCount,
    select(notetype: AnkiNotetype) {
      // A save may have finished while the learner was choosing.
      const state = latest();
      if (hasReverseCard(state) && isBasic(notetype)) return AppToast.info(texts.modeLocked);
      // Starts from the note before the last switch, so that trying several types loses no text.
      const undone = lastSwitch && undoNotetypeSwitch(lastSwitch, lastSwitch.before, state);
      const before = undone?.droppedCount === 0 ? undone.state : state;
      const next = selectNotetype(before, notetype);
      const deck = findDeckNode(decks.roots, notetype.did)?.deck;
      const moves = state.noteId === undefined && !before.hasChosenDeck && deck;
      show(moves ? { ...next, state: { ...next.state, selectedDeck: deck } } : next, before);
    },
    undo() {
      const state = latest();
      if (lastSwitch) show(undoNotetypeSwitch(lastSwitch, lastSwitch.before, state), state);
    },
    forget: () => setLastSwitch(undefined),
  };
}
