/** What one rule of a style sheet says, and of whom. */
export interface SheetRule {
  readonly selectors: readonly string[];
  readonly declarations: string;
  /** What stands around it: `@media print`, or a rule that it is nested in. */
  readonly within: string;
}

/** Nobody goes deeper. */
const deepestRule = 8;

/** All cards of a note type share a style sheet, so reading it once is enough. */
const known = new Map<string, readonly SheetRule[]>();

export function readStyleSheet(css: string): readonly SheetRule[] {
  let rules = known.get(css);
  if (!rules) {
    rules = readRules(css);
    if (known.size >= 100) known.clear();
    known.set(css, rules);
  }
  return rules;
}

function readRules(css: string): SheetRule[] {
  const rules: SheetRule[] = [];
  const open: string[] = [];
  const close = (declarations: string) => {
    const head = open.at(-1);
    if (head && declarations.trim() && open.length <= deepestRule)
      rules.push({ selectors: splitSelectors(head), declarations, within: open.slice(0, -1).join(" ") });
  };
  // Authors forget the last bracket.
  const text = `${css.replace(/\/\*.*?(?:\*\/|$)/gs, "")}}`;
  for (const [, part = "", bracket] of text.matchAll(/([^{}]*)([{}])/g)) {
    if (bracket === "}") {
      close(part);
      open.pop();
      continue;
    }
    // What stands before a nested rule belongs to the rule around it.
    const end = part.lastIndexOf(";") + 1;
    close(part.slice(0, end));
    open.push(part.slice(end).trim());
  }
  return rules;
}

/** Not at the commas of `:is(h1, h2)`. */
const splitSelectors = (head: string): string[] => head.match(/(?:[^,()]|\([^()]*\)?|\))+/g) ?? [];

export type Declaration = readonly [name: string, value: string];

/** Names in small letters, with their values. */
export function declarationsOf(text: string): Declaration[] {
  return text.split(";").flatMap((declaration): Declaration[] => {
    const colon = declaration.indexOf(":");
    if (colon < 0) return [];
    const name = declaration.slice(0, colon).trim().toLowerCase();
    const value = declaration.slice(colon + 1).replace(/!\s*important/i, "");
    return [[name, value.trim()]];
  });
}
