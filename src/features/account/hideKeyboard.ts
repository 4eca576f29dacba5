export function hideKeyboard() {
  // A button has none, and whoever pressed it by key goes on from there.
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}
