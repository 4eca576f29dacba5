import type { EditorView } from "prosemirror-view";

/**
 * Makes the keyboard commit the word that it is still composing: most phones compose each word until the next space.
 * Otherwise, that word would keep its old format, and text typed after it would join its blank.
 */
export async function finishComposition({ composing, dom }: EditorView) {
  if (!composing) return;
  // Keyboards commit the word when the focus moves.
  dom.blur();
  dom.focus();
  await new Promise((resolve) => setTimeout(resolve, 30));
}
