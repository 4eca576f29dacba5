import { useEffect, useRef } from "react";
import { focusTitle } from "../../../core/ui/navigator/focusTitle";
import { useText } from "../../../core/ui/useText";
import { texts } from "./texts";
import type { Selection } from "./useSelection";

/** Starts a selection without a long press, for keyboards and screen readers. Visible only while focused. */
export function SelectSeveralButton<Id>({ selection }: { selection: Selection<Id> }) {
  const say = useText();
  const page = useRef<HTMLElement>(null);
  // This button disappears when the selection begins, and the buttons for the selected rows when it ends.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs whenever a selection begins or ends
  useEffect(() => {
    if (page.current) focusTitle(page.current);
  }, [selection.isSelecting]);
  if (selection.isSelecting) return null;
  return (
    <button
      type="button"
      className="sr-only focus:not-sr-only focus:mb-2 focus:min-h-11 focus:w-full focus:rounded-2xl focus:bg-brand-soft focus:font-bold focus:text-brand focus:text-sm"
      onClick={({ currentTarget }) => {
        page.current = currentTarget.closest("kept-layout");
        selection.actions.start();
      }}
    >
      {say(texts.selectSeveral)}
    </button>
  );
}
