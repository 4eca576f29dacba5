import type { FocusEvent, KeyboardEvent } from "react";
import { useAtom } from "../../../core/state/atom";
import { focusedEditorProvider } from "./focusedEditorProvider";

export const isFieldTool = (target: EventTarget | null): boolean =>
  target instanceof Element && !!target.closest("[data-field-tools]");

/** The shortcut that other editors use, as ProseMirror and ARIA write it. Tab already moves to the next field. */
export const toolsKey = { keymap: "Alt-F10", aria: "Alt+F10" };

export function focusFieldTools(): boolean {
  const tool = document.querySelector<HTMLElement>("[data-field-tools] button:enabled");
  tool?.focus();
  return !!tool;
}

/**
 * Props for elements with buttons that act on the focused editor. With a keyboard or a screen reader, the
 * focus moves to the button first. The editor still counts as focused until the focus goes elsewhere.
 */
export function useFieldTools() {
  const [focused, setFocused] = useAtom(focusedEditorProvider);
  return {
    "data-field-tools": "",
    onBlur: ({ relatedTarget }: FocusEvent) => {
      if (!isFieldTool(relatedTarget))
        setFocused((editor) => (editor?.view.dom.contains(relatedTarget) ? editor : undefined));
    },
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key !== "Escape" || !focused) return;
      event.stopPropagation();
      focused.view.focus();
    },
  };
}
