export interface StyleFile {
  /** The text that includes it: `@import "_look.css";` or `<link rel="stylesheet" href="_look.css">`. */
  readonly source: string;
  readonly name: string;
}

const inclusion =
  /@import\s{1,9}(?:url\()?\s{0,9}["']?([^"'()\s;<>]{1,300})["']?[^;{}<>]{0,100};|<link\s[^<>]{0,500}>/gi;

/** More than any card has. Each file costs a read. */
const maxFiles = 20;

/** Finds the style sheets that a card or its style sheet includes. Those on the web are never loaded. */
export function styleFilesOf(text: string): StyleFile[] {
  const found = Array.from(text.matchAll(inclusion), ([source, imported]) => ({
    source,
    name: imported ?? linkedSheet(source) ?? "",
  }));
  return found.filter(({ name }) => name && !/^(?:https?:|data:|\/\/)/i.test(name)).slice(0, maxFiles);
}

const linkedSheet = (link: string): string | undefined =>
  /\brel\s*=\s*["']?stylesheet/i.test(link) ? /\bhref\s*=\s*["']?([^"'\s>]+)/i.exec(link)?.[1] : undefined;
