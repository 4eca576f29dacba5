export interface SheetRule {
  readonly selectors: readonly string[];
  readonly declarations: string;
  /** The rules around it: `@media print`, or the parent of a nested rule. */
  readonly within: string;
}

/** Deeper than in any real style sheet. */
const maxNesting = 8;

/** All cards of a note type share a style sheet, so it is parsed once. */
const cache = new Map<string, readonly SheetRule[]>();

export function readStyleSheet(css: string): readonly SheetRule[] {
  let rules = cache.get(css);
  if (!rules) {
    rules = readRules(css);
    if (cache.size >= 100) cache.clear();
    cache.set(css, rules);
  }
  return rules;
}

function readRules(css: string): SheetRule[] {
  const rules: SheetRule[] = [];
  const open: string[] = [];
  const close = (declarations: string) => {
    const head = open.at(-1);
    if (head && declarations.trim() && open.length <= maxNesting)
      rules.push({ selectors: splitSelectors(head), declarations, within: open.slice(0, -1).join(" ") });
  };
  // Some authors forget the last bracket.
  const text = `${css.replace(/\/\*.*?(?:\*\/|$)/gs, "")}}`;
  for (const [, part = "", bracket] of text.matchAll(/([^{}]*)([{}])/g)) {
    if (bracket === "}") {
      close(part);
      open.pop();
      continue;
    }
    // Text before a nested rule belongs to the rule around it.
    const end = part.lastIndexOf(";") + 1;
    close(part.slice(0, end));
    open.push(part.slice(end).trim());
  }
  return rules;
}

/** Splits at commas, except for those in `:is(h1, h2)`. */
const splitSelectors = (head: string): string[] => head.match(/(?:[^,()]|\([^()]*\)?|\))+/g) ?? [];

export type Declaration = readonly [name: string, value: string];

/** Parses declarations. Names become lower case. */
export function declarationsOf(text: string): Declaration[] {
  return text.split(";").flatMap((declaration): Declaration[] => {
    const colon = declaration.indexOf(":");
    if (colon < 0) return [];
    const name = declaration.slice(0, colon).trim().toLowerCase();
    const value = declaration.slice(colon + 1).replace(/!\s*important/i, "");
    return [[name, value.trim()]];
  });
}
