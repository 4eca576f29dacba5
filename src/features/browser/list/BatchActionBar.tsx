import { useState } from "react";
import type { CardId, DeckId, NoteId } from "../../../core/db/ids";
import { useSetAtom } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { type BatchAction, batchActions, runBatchAction } from "./batchActions";
import type { Selection } from "./useSelection";

type BatchActionBarProps = ({ cards: Selection<CardId> } | { notes: Selection<NoteId> }) & {
  /** The deck in which the rows were selected. */
  deckId?: DeckId;
  actions?: readonly BatchAction[];
};

/** The actions for the selected rows of a list. */
export function BatchActionBar({ deckId, actions = batchActions, ...selected }: BatchActionBarProps) {
  const say = useText();
  const run = useSetAtom(runBatchAction);
  const [isBusy, setBusy] = useState(false);
  const selection = "notes" in selected ? selected.notes : selected.cards;
  const items = "notes" in selected ? { notes: [...selected.notes.ids] } : { cards: [...selected.cards.ids] };
  return (
    <div className="flex gap-2">
      {actions.map((action) => (
        <button
          key={action.label.en}
          type="button"
          disabled={selection.ids.size === 0 || !selection.isSettled || isBusy}
          onClick={async () => {
            setBusy(true);
            const isDone = await run({ action, items, deckId });
            setBusy(false);
            if (isDone) selection.actions.end();
          }}
          className={classes(
            "flex min-h-15 flex-1 flex-col items-center justify-center gap-1 rounded-2xl px-1 font-semibold text-xs transition duration-150 active:scale-95 disabled:opacity-45",
            action.danger ? "bg-danger-soft text-danger" : "bg-brand-soft text-brand",
          )}
        >
          <span aria-hidden className="text-[1.375rem]">
            {action.icon}
          </span>
          {say(action.label)}
        </button>
      ))}
    </div>
  );
}
