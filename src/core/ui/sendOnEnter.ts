import type { KeyboardEvent } from "react";

/** Sends a message on Enter, but not with Shift, nor while a Chinese word is being composed. */
export const sendOnEnter = (send: () => void) => (event: KeyboardEvent) => {
  if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  send();
};
