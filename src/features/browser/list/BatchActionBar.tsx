import { useState } from "react";
import type { BatchItems } from "../../../core/db/batchOperations";
import type { DeckId } from "../../../core/db/ids";
import { useSetAtom } from "../../../core/state/atom";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { type BatchAction, batchActions, runBatchAction } from "./batchActions";

interface BatchActionBarProps {
  items: BatchItems;
  /** The deck in which they were picked. */
  deckId?: DeckId;
  /** All of them unless it says otherwise. */
  actions?: readonly BatchAction[];
  /** An action was carried out. */
  onDone: () => void;
}

/** Under a list while rows are picked: what can be done with them. */
export function BatchActionBar({ items, deckId, actions = batchActions, onDone }: BatchActionBarProps) {
  const say = useText();
  const run = useSetAtom(runBatchAction);
  const [isBusy, setBusy] = useState(false);
  const isEmpty = ("notes" in items ? items.notes : items.cards).length === 0;
  return (
    <div className="flex gap-2">
      {actions.map((action) => (
        <button
          key={action.label.en}
          type="button"
          disabled={isEmpty || isBusy}
          onClick={async () => {
            setBusy(true);
            const isDone = await run({ action, items, deckId });
            setBusy(false);
            if (isDone) onDone();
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
