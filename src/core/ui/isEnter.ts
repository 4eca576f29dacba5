import type { KeyboardEvent } from "react";

/** Whether Enter was pressed, except to finish a word that is being composed, such as a Chinese one. */
export const isEnter = ({ key, keyCode, nativeEvent }: KeyboardEvent): boolean =>
  // In Safari, the composition has already ended. Only the key code tells that the input method used the key.
  key === "Enter" && !nativeEvent.isComposing && keyCode !== 229;
