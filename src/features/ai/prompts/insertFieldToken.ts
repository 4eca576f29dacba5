export interface Selection {
  readonly start: number;
  readonly end: number;
}

/** Puts a field's placeholder where the cursor is, or at the end of a text that nobody has touched. */
export function insertFieldToken(text: string, name: string, selection?: Selection) {
  const { start, end } = selection ?? { start: text.length, end: text.length };
  const token = `{{${name}}}`;
  return { text: text.slice(0, start) + token + text.slice(end), cursor: start + token.length };
}
