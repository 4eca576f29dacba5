/**
 * What was typed into each blank of a card. One blank is kept as it was typed; several are one JSON object from blank
 * index to text, which is what the comparison on the answer side reads.
 */
export function readBlankTexts(typedAnswer: string, blankCount: number): string[] {
  if (blankCount <= 1) return [typedAnswer];
  let texts: Record<string, unknown> = {};
  try {
    texts = JSON.parse(typedAnswer) ?? {};
  } catch {
    // Nothing was typed yet.
  }
  return Array.from({ length: blankCount }, (_, index) => String(texts[index] ?? ""));
}

export function writeBlankTexts(texts: readonly string[]): string {
  return texts.length <= 1 ? (texts[0] ?? "") : JSON.stringify(Object.fromEntries(texts.entries()));
}
