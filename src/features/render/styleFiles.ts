export interface StyleFile {
  /** As it is asked for: `@import "_look.css";` or `<link rel="stylesheet" href="_look.css">`. */
  readonly source: string;
  readonly name: string;
}

const asking =
  /@import\s{1,9}(?:url\()?\s{0,9}["']?([^"'()\s;<>]{1,300})["']?[^;{}<>]{0,100};|<link\s[^<>]{0,500}>/gi;

/** Nobody has more, and each is read. */
const mostFiles = 20;

/** The style sheets of the media that a card, or its style sheet, asks for. Those of the web are never loaded. */
export function styleFilesOf(text: string): StyleFile[] {
  const found = Array.from(text.matchAll(asking), ([source, imported]) => ({
    source,
    name: imported ?? linkedSheet(source) ?? "",
  }));
  return found.filter(({ name }) => name && !/^(?:https?:|data:|\/\/)/i.test(name)).slice(0, mostFiles);
}

const linkedSheet = (link: string): string | undefined =>
  /\brel\s*=\s*["']?stylesheet/i.test(link) ? /\bhref\s*=\s*["']?([^"'\s>]+)/i.exec(link)?.[1] : undefined;
