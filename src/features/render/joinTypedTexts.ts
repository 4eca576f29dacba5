/**
 * What was typed into the blanks of a card, as one text: that of a single blank as it is, those of several as a JSON
 * object from blank index to text.
 */
export function joinTypedTexts(texts: readonly string[]): string {
  return texts.length > 1 ? JSON.stringify({ ...texts }) : (texts[0] ?? "");
}

/** What was typed into one blank. A text that is no such object stands for every blank. */
export function typedTextAt(index: number, typedAnswer: string): string {
  if (!typedAnswer.startsWith("{") || !typedAnswer.endsWith("}")) return typedAnswer;
  try {
    const texts: Record<string, unknown> = JSON.parse(typedAnswer);
    return String(texts[index] ?? "");
  } catch {
    return typedAnswer; // The learner typed the braces.
  }
}
