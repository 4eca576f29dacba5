import type { KeyboardEvent } from "react";

/** Whether Enter was pressed, except to finish a word that is being composed, such as a Chinese one. */
export const isEnter = ({ key, keyCode }: KeyboardEvent): boolean =>
  // This key code means that the input method used the key. `isComposing` does not tell it: in Safari, the composition
  // has already ended, and some Android keyboards still compose the last word when the learner presses "Send".
  key === "Enter" && keyCode !== 229;
