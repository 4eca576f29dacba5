/** Joins the typed answers of a card: a single one stays as it is, several become JSON from index to text. */
export function joinTypedTexts(texts: readonly string[]): string {
  return texts.length > 1 ? JSON.stringify({ ...texts }) : (texts[0] ?? "");
}

/** Returns the position of the input field whose HTML contains `part`, among all on the question side. */
export function inputIndex(part: string, questionHtml = ""): number {
  const inputs = questionHtml.match(/<input type="text"[^<>]* id="typeans"[^<>]*>/g) ?? [];
  const index = inputs.findIndex((input) => input.includes(part));
  return Math.max(index, 0);
}

/** Returns one of the texts that `joinTypedTexts` has joined. A single text is the answer to every blank. */
export function typedTextAt(index: number, typedAnswer = ""): string {
  if (!typedAnswer.startsWith('{"0":')) return typedAnswer;
  try {
    const texts: Record<string, unknown> = JSON.parse(typedAnswer);
    return String(texts[index] ?? "");
  } catch {
    return typedAnswer; // The learner typed the braces.
  }
}
