/**
 * Makes the keyboard commit the word that it is still composing with each tap: most phones compose each word until the
 * next space. Otherwise, a button would format the text without this word, and the text typed next would join its
 * blank. Returns the cleanup.
 */
export function finishWordOnTap(page: HTMLElement): () => void {
  let composingText: HTMLElement | undefined;
  const onStart = ({ target }: CompositionEvent) => {
    composingText = target as HTMLElement;
  };
  const onEnd = () => {
    composingText = undefined;
  };
  // Before the click, so that buttons find the finished word.
  const onUp = ({ target }: PointerEvent) => {
    const text = composingText;
    if (!text || text !== document.activeElement) return;
    // A long press has selected a word. Its menu would close.
    if (text.contains(target as Element) && !getSelection()!.isCollapsed) return;
    const { scrollTop } = page;
    // Keyboards commit the word when the focus moves.
    text.blur();
    text.focus();
    // Chrome has scrolled to the word. The tapped button would have moved away from the finger, and get no click.
    page.scrollTop = scrollTop;
  };
  page.addEventListener("compositionstart", onStart);
  page.addEventListener("compositionend", onEnd);
  window.addEventListener("pointerup", onUp, true);
  return () => {
    page.removeEventListener("compositionstart", onStart);
    page.removeEventListener("compositionend", onEnd);
    window.removeEventListener("pointerup", onUp, true);
  };
}
