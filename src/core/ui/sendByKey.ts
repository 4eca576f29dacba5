import type { KeyboardEvent } from "react";

/** The key for a new line sends a message; with Shift, or while a Chinese word is composed, it does not. */
export const sendByKey = (send: () => void) => (event: KeyboardEvent) => {
  if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  send();
};
