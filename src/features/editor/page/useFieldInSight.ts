import { type RefObject, useEffect } from "react";
import type { FocusedEditor } from "../richText/focusedEditorProvider";

interface FieldInSightOptions {
  readonly scroller: RefObject<HTMLElement | null>;
  /** The text that is being written. */
  readonly editor: FocusedEditor | undefined;
  /** Something above the fields is to be read first. */
  readonly hasNotice: boolean;
}

/** Puts the cursor into fields, and keeps the one with the cursor in sight when the keyboard comes. */
export function useFieldInSight({ scroller, editor, hasNotice }: FieldInSightOptions) {
  const view = editor?.view;
  useEffect(() => {
    let height = window.innerHeight;
    const onResize = () => {
      const hasKeyboardCome = window.innerHeight < height;
      height = window.innerHeight;
      if (!hasKeyboardCome || !view) return;
      if (!hasNotice) showField(scroller.current);
      view.dispatch(view.state.tr.scrollIntoView());
    };
    window.addEventListener("resize", onResize);
    return () => window.removeEventListener("resize", onResize);
  }, [view, hasNotice, scroller]);

  return {
    showField: () => showField(scroller.current),
    /** The first one, where none is named. */
    focusField(position?: number) {
      const place = position === undefined ? "[data-field]" : `[data-field="${position}"]`;
      const card = scroller.current?.querySelector(place);
      const field = card?.querySelector<HTMLElement>("[contenteditable=true]");
      const folded = position !== undefined && card?.querySelector<HTMLElement>("[aria-expanded=false]");
      if (folded) return folded.click();
      if (!field) {
        // A picture is picked, not written.
        view?.dom.blur();
        // It stands right below the choice of deck and kind, which is to be seen with it.
        if (position === undefined) scroller.current?.scrollTo(0, 0);
        else card?.scrollIntoView({ block: "nearest" });
        return;
      }
      field.focus();
      // Whoever comes back to a text goes on writing it.
      const selection = getSelection();
      selection?.selectAllChildren(field);
      selection?.collapseToEnd();
    },
  };
}

/**
 * The keyboard leaves little of the page. The field that is written in goes to its top, so that the next one comes into
 * view, unless it fills the page by itself.
 */
function showField(scroller: HTMLElement | null) {
  const field = scroller?.contains(document.activeElement) && document.activeElement?.closest("[data-field]");
  if (field && field.clientHeight < scroller!.clientHeight) field.scrollIntoView();
}
