/**
 * Removes the thinking from a model's text. Self-hosted models write it before the answer, and some omit the
 * opening tag. While the model is still thinking, the result is empty.
 */
export function stripThinking(text: string): string {
  const hasBegun = /^\s*<think(?:ing)?>/.test(text);
  const end = /<\/think(?:ing)?>/.exec(text);
  if (!end) return hasBegun ? "" : text;
  // An opening tag in the middle of the text means that the answer explains these tags.
  const areExplained = !hasBegun && /<think(?:ing)?>/.test(text.slice(0, end.index));
  return areExplained ? text : text.slice(end.index + end[0].length).trimStart();
}
