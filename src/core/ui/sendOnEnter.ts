import type { KeyboardEvent } from "react";
import { isEnter } from "./isEnter";

/** Sends a message on Enter, but not with Shift. */
export const sendOnEnter = (send: () => void) => (event: KeyboardEvent) => {
  if (!isEnter(event) || event.shiftKey) return;
  event.preventDefault();
  send();
};
