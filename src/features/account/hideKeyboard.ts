export function hideKeyboard() {
  // Buttons keep the focus, or learners who use a keyboard would lose their place.
  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur();
}
