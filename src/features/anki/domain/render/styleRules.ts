import { attributeOf, type HtmlElement, type HtmlNode, isElement } from "../../../../core/text/html";

/** What a style sheet says of elements by their tags, classes and ids, one within the other: `.back .word`. */
export interface StyleRule {
  /** The names of each part, from the outermost to the element itself. */
  readonly path: readonly (readonly string[])[];
  readonly declarations: string;
  readonly weight: number;
}

/** The card itself, its line and its blanks look as the app has it. */
const ownNames = new Set(["html", "body", "#qa", "hr", ".card", ".nightMode", ".night_mode", ".cloze"]);

/** The style sheet of the note type, and those that a card brings along. */
export const styleSheetsOf = (css: string, html: string): string[] => [
  css,
  ...Array.from(html.matchAll(/<style\b[^<>]*>([^<]*)/gi), ([, style]) => style!),
];

/** The simple rules. What asks for a state, a place among others or a kind of screen is left out. */
export function readStyleRules(css: string, isDark: boolean): StyleRule[] {
  const rules: StyleRule[] = [];
  let isInBlock = false;
  for (const rule of css.replace(/\/\*.*?\*\//gs, "").split("}")) {
    const [selectors = "", declarations, inner] = rule.split("{");
    // `@media` and its like end with a bracket of their own.
    isInBlock = inner !== undefined || (isInBlock && declarations !== undefined);
    if (isInBlock || !declarations?.trim()) continue;
    for (const selector of selectors.split(",")) {
      if (/[@>+~:[*&%\\]/.test(selector) || (!isDark && /\.night_?mode/i.test(selector))) continue;
      const parts = selector
        .trim()
        .split(/\s+/)
        .map((part) => part.match(/[.#]?[^.#]+/g) ?? []);
      const path = parts.filter((names) => !names.every((name) => ownNames.has(name)));
      if (path.length === 0 || path.at(-1) !== parts.at(-1)) continue;
      const weight = selector.split("#").length * 1e4 + selector.split(".").length * 100 + parts.length;
      rules.push({ path, declarations, weight: weight + rules.length / 1e4 });
    }
  }
  return rules;
}

/** An honest card takes some ten thousand; a thousand rules for a thousand elements would hold up the phone. */
const mostTries = 1_000_000;

/** What style sheets say of an element, written as in its `style` attribute. */
export const sheetStyles = new WeakMap<HtmlElement, string>();

/** Notes for each element what the rules say of it. */
export function applyStyleRules(nodes: readonly HtmlNode[], rules: readonly StyleRule[] = []): void {
  let tries = 0;
  const visit = (nodes: readonly HtmlNode[], rules: readonly StyleRule[]) => {
    for (const element of nodes.filter(isElement)) {
      if (tries > mostTries) return;
      const names = namesOf(element);
      const isHere = ({ path }: StyleRule) => path[0]!.every((name) => names.has(name));
      const own = rules.filter((rule) => rule.path.length === 1 && isHere(rule));
      const sorted = own.sort((one, other) => one.weight - other.weight);
      const style = sorted.map(({ declarations }) => declarations).join(";");
      sheetStyles.set(element, style);
      tries += rules.length + style.length;
      // Within it, these have only the rest of their way to go.
      const inside = rules.map((rule) =>
        rule.path.length > 1 && isHere(rule) ? { ...rule, path: rule.path.slice(1) } : rule,
      );
      visit(element.childNodes, inside);
    }
  };
  if (rules.length > 0) visit(nodes, rules);
}

const namesOf = (element: HtmlElement) =>
  new Set([
    element.tagName,
    `#${attributeOf(element, "id")}`,
    ...(attributeOf(element, "class") ?? "").split(/\s+/).map((name) => `.${name}`),
  ]);
