import { type RefObject, useEffect } from "react";
import { finishWordOnTap } from "../richText/finishWordOnTap";
import type { FocusedEditor } from "../richText/focusedEditorProvider";

interface FieldInSightOptions {
  readonly scroller: RefObject<HTMLElement | null>;
  /** The focused text editor. */
  readonly editor: FocusedEditor | undefined;
  /** Whether there is a notice above the fields that should stay visible. */
  readonly hasNotice: boolean;
}

/** Focuses fields, and scrolls the focused one into view when the keyboard opens. */
export function useFieldInSight({ scroller, editor, hasNotice }: FieldInSightOptions) {
  const view = editor?.view;
  useEffect(() => {
    let height = window.innerHeight;
    const onResize = () => {
      const isKeyboardOpen = window.innerHeight < height;
      height = window.innerHeight;
      if (!isKeyboardOpen || !view) return;
      if (!hasNotice) showField(scroller.current);
      view.dispatch(view.state.tr.scrollIntoView());
    };
    window.addEventListener("resize", onResize);
    return () => window.removeEventListener("resize", onResize);
  }, [view, hasNotice, scroller]);
  useEffect(() => finishWordOnTap(scroller.current!), [scroller]);

  return {
    showField: () => showField(scroller.current),
    /** Focuses the field at this position, or the first one. */
    focusField(position?: number) {
      const place = position === undefined ? "[data-field]" : `[data-field="${position}"]`;
      const card = scroller.current?.querySelector(place);
      const field = card?.querySelector<HTMLElement>("[contenteditable=true]");
      const folded = position !== undefined && card?.querySelector<HTMLElement>("[aria-expanded=false]");
      if (folded) return folded.click();
      if (!field) {
        // Pictures need no keyboard.
        view?.dom.blur();
        // For the first field, the choice of deck and note type above it should be visible, too.
        if (position === undefined) scroller.current?.scrollTo(0, 0);
        else card?.scrollIntoView({ block: "nearest" });
        return;
      }
      field.focus();
      // Puts the cursor at the end of the text.
      const selection = getSelection();
      selection?.selectAllChildren(field);
      selection?.collapseToEnd();
    },
  };
}

/**
 * Scrolls the focused field to the top, so that the next one is visible above the keyboard. Skips fields that
 * are higher than the page.
 */
function showField(scroller: HTMLElement | null) {
  const field = scroller?.contains(document.activeElement) && document.activeElement?.closest("[data-field]");
  if (field && field.clientHeight < scroller!.clientHeight) field.scrollIntoView();
}
