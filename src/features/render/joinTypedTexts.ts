/** Joins the typed answers of a card: a single one stays as it is, several become JSON from index to text. */
export function joinTypedTexts(texts: readonly string[]): string {
  return texts.length > 1 ? JSON.stringify({ ...texts }) : (texts[0] ?? "");
}

/** Returns the text typed into one blank. A text that is no such object counts for every blank. */
export function typedTextAt(index: number, typedAnswer = ""): string {
  if (!typedAnswer.startsWith('{"0":')) return typedAnswer;
  try {
    const texts: Record<string, unknown> = JSON.parse(typedAnswer);
    return String(texts[index] ?? "");
  } catch {
    return typedAnswer; // The learner typed the braces.
  }
}
