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

interface ShownSwitch extends NotetypeSwitch {
  readonly before: CreateCardState;
  /** How many texts came back with the new note type. The old one has no field for them. */
  readonly restoredCount: number;
}

/** Changes the note type. If some texts have no field in the new type, the change can be undone. */
export function useNotetypeSwitch({ latest, change }: ReturnType<typeof useCardForm>) {
  const decks = useAtomValue(deckListProvider);
  const [lastSwitch, setLastSwitch] = useState<ShownSwitch>();
  const show = (next: ShownSwitch) => {
    setLastSwitch(next.droppedCount > 0 ? next : undefined);
    change(() => next.state);
  };
  /** Returns to the type before the last switch, and to the texts that have had no field since. */
  const undoLastSwitch = (state: CreateCardState): ShownSwitch | undefined => {
    if (!lastSwitch) return undefined;
    const undone = undoNotetypeSwitch(lastSwitch, lastSwitch.before, state);
    return {
      state: undone.state,
      droppedCount: undone.droppedCount + lastSwitch.restoredCount,
      before: state,
      restoredCount: lastSwitch.droppedCount,
    };
  };
  return {
    /** How many texts have no field now. */
    droppedCount: lastSwitch?.droppedCount,
    select(notetype: AnkiNotetype) {
      // A save may have finished while the learner was choosing.
      const state = latest();
      if (hasReverseCard(state) && isBasic(notetype)) return AppToast.info(texts.modeLocked);
      const undone = undoLastSwitch(state);
      // Starts from the note before the last switch, so that trying several types loses no text.
      const before = undone?.droppedCount === 0 ? undone.state : state;
      const next =
        undone?.state.selectedNotetype?.id === notetype.id
          ? undone
          : { ...selectNotetype(before, notetype), before, restoredCount: 0 };
      const deck = findDeckNode(decks.roots, notetype.did)?.deck;
      const moves = state.noteId === undefined && !before.hasChosenDeck && deck;
      show(moves ? { ...next, state: { ...next.state, selectedDeck: deck } } : next);
      // This type has a field for all texts, except for those that already had none. They can still return.
      if (lastSwitch && before === state && next.droppedCount === 0)
        setLastSwitch({ ...lastSwitch, state: selectNotetype(lastSwitch.state, notetype).state });
    },
    undo() {
      const undone = undoLastSwitch(latest());
      if (undone) show(undone);
    },
    forget: () => setLastSwitch(undefined),
  };
}
