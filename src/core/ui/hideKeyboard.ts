/**
 * Closes the phone's keyboard, which covers the page. Without a touch screen, the field keeps the focus, so that
 * learners who use a keyboard do not lose their place.
 */
export function hideKeyboard() {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement && matchMedia("(pointer: coarse)").matches) field.blur();
}
