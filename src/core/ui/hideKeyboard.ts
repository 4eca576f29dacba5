/**
 * Closes the phone's keyboard, which covers the page. Learners with another keyboard keep their place: without a
 * touch screen, the field keeps the focus, and so do buttons everywhere.
 */
export function hideKeyboard() {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement && matchMedia("(pointer: coarse)").matches) field.blur();
}
