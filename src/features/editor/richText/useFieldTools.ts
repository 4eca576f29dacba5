import type { FocusEvent, KeyboardEvent } from "react";
import { useAtom } from "../../../core/state/atom";
import { focusedEditorProvider } from "./focusedEditorProvider";

export const isFieldTool = (target: EventTarget | null): boolean =>
  target instanceof Element && !!target.closest("[data-field-tools]");

/** The key that other editors have for it. Tab leads to the next field, which the tools would then mean. */
export const toolsKey = { pressed: "Alt-F10", said: "Alt+F10" };

export function focusFieldTools(): boolean {
  const tool = document.querySelector<HTMLElement>("[data-field-tools] button:enabled");
  tool?.focus();
  return !!tool;
}

/**
 * For what works on the text that is being written. Whoever goes by keyboard or screen reader puts the focus on a button
 * before pressing it; the field stays the one that is meant until the focus goes elsewhere.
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
