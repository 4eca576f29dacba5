export function hideKeyboard() {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
}
