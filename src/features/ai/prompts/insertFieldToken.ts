export interface Selection {
  readonly start: number;
  readonly end: number;
}

/** Inserts a field's placeholder at the cursor, or at the end if there is no `selection` yet. */
export function insertFieldToken(text: string, name: string, selection?: Selection) {
  const { start, end } = selection ?? { start: text.length, end: text.length };
  const token = `{{${name}}}`;
  return { text: text.slice(0, start) + token + text.slice(end), cursor: start + token.length };
}
