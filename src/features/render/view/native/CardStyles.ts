import { type CSSProperties, createContext } from "react";
import { attributeOf, type HtmlElement, isElement } from "../../../../core/text/html";
import { cardNames } from "../../cardNames";
import { declarationsOf, readStyleSheet } from "../../readStyleSheet";
import { isSupportedSelector } from "../../supportedStyles";
import { applyInlineStyles, backgroundStyle } from "./applyInlineStyles";

/** The style sheets of a card, as far as the native view supports them. */
export interface CardStyles {
  /** Rules by a name that the element must have: its tag, or one of its classes, ids and attributes. */
  readonly rules: ReadonlyMap<string, readonly StyleRule[]>;
  /** Whether to centre long texts, too. The default style sheet centres every card, so more is needed. */
  readonly isCentred: boolean;
  /** Styles for the whole text. Only set if the text is preformatted, or in a font that the card contains. */
  readonly text?: CSSProperties;
  /** The files of the fonts that the card contains, by font name. Some fonts show the order of strokes. */
  readonly fonts: ReadonlyMap<string, string>;
}

/** A rule for an element and its ancestors, such as `.back > .word:first-child`. */
interface StyleRule {
  /** From the element itself outwards. */
  readonly path: readonly SelectorPart[];
  readonly style: CSSProperties;
  /** The selector's specificity, with the position in the style sheet as a fraction. */
  readonly weight: number;
}

interface SelectorPart {
  readonly names: readonly string[];
  /** Whether the next part outwards must be its parent, and not just an ancestor. */
  readonly isChild: boolean;
}

export const noStyles: CardStyles = { rules: new Map(), isCentred: false, fonts: new Map() };

/** The styles of the card side that is drawn. */
export const CardStylesContext = createContext(noStyles);

/** The app styles these elements itself. */
const namesStyledByApp = new Set(["hr", ".cloze"]);

/** Real style sheets have fewer. A thousand rules for each of a thousand elements would freeze the phone. */
const maxRules = 5000;
const maxRulesPerName = 100;

/**
 * Parses the rules that the native view supports. Rules for states and media are skipped. Of the rules for
 * the card itself, only font, preformatting, centring and variables are used.
 */
export function readCardStyles(css: string, isDark: boolean, cardOrdinal = 0): CardStyles {
  const cardSelectors = cardNames(cardOrdinal);
  const sheetRules = readStyleSheet(css)
    .flatMap(({ selectors, declarations, within }) =>
      within ? [] : selectors.filter(isSupportedSelector).map((selector) => ({ selector, declarations })),
    )
    .slice(0, maxRules)
    .filter(({ selector }) => isDark || !/\.night_?mode/i.test(selector))
    .map(({ selector, declarations }, index) => {
      const parts = partsOf(selector);
      const weight = selector.split("#").length * 1e4 + selector.split(/[.:[]/).length * 100 + parts.length;
      return {
        declarations,
        path: parts.filter(({ names }) => !names.every((name) => cardSelectors.has(name))),
        weight: weight + index / 1e4,
      };
    })
    .sort((one, other) => one.weight - other.weight);
  const cardDeclarations = sheetRules
    .flatMap(({ path, declarations }) => (path.length === 0 ? declarations : []))
    .join(";");
  const variables = variablesOf(cardDeclarations);
  const card = applyInlineStyles(withValues(cardDeclarations, variables), true);
  const rules = new Map<string, StyleRule[]>();
  const files = fontFilesOf(css);
  const fonts = new Map<string, string>();
  const addFont = (families = "") => {
    const file = files.get(firstFamily(families));
    if (!file) return undefined;
    // With the name from the card, it could replace one of the app's own fonts.
    const name = `card ${file.replace(/[^\p{L}\d]+/gu, " ").trim()}`;
    fonts.set(name, file);
    return `"${name}", ${families}`;
  };
  for (const { path, declarations, weight } of sheetRules) {
    const names = path[0]?.names ?? [];
    const key = names.findLast((name) => !name.startsWith(":"));
    if (!key || names.some((name) => namesStyledByApp.has(name))) continue;
    const style = applyInlineStyles(withValues(declarations, variables), true);
    // Styles that only repeat those of the whole card are dropped, because the app replaces these.
    if (style.fontFamily === card.fontFamily) delete style.fontFamily;
    if (style.fontSize === card.fontSize) delete style.fontSize;
    if (style.color === card.color && !style.backgroundColor) delete style.color;
    const ownFont = addFont(style.fontFamily);
    if (ownFont) style.fontFamily = ownFont;
    const weakerRules = rules.get(key) ?? [];
    if (weakerRules.length < maxRulesPerName) rules.set(key, [...weakerRules, { path, style, weight }]);
  }
  return {
    rules,
    isCentred: rules.size > 0 && card.textAlign === "center",
    text: textOfCard(card, addFont(card.fontFamily)),
    fonts,
  };
}

function textOfCard(
  { whiteSpace, fontFamily = "" }: CSSProperties,
  ownFont: string | undefined,
): CSSProperties | undefined {
  if (whiteSpace && /mono|courier|consolas|menlo/i.test(fontFamily))
    return { whiteSpace, fontFamily, textAlign: "start" };
  return whiteSpace || ownFont ? { whiteSpace, fontFamily: ownFont } : undefined;
}

const firstFamily = (families: string) => families.split(",", 1)[0]!.replace(/["']/g, "").trim();

function fontFilesOf(css: string): ReadonlyMap<string, string> {
  const files = new Map<string, string>();
  for (const { selectors, declarations } of readStyleSheet(css)) {
    if (!selectors.some((selector) => /^@font-face/i.test(selector))) continue;
    const face = new Map(declarationsOf(declarations));
    const file = /url\(\s*["']?([^"')]*)/i.exec(face.get("src") ?? "")?.[1];
    if (file) files.set(firstFamily(face.get("font-family") ?? ""), file);
  }
  return files;
}

const partsOf = (selector: string): SelectorPart[] =>
  selector
    .replace(/\(2n(\s*\+\s*1)?\)/g, (_, odd) => (odd ? "(odd)" : "(even)"))
    .replace(/["']/g, "")
    .replace(/\s+/g, " ")
    .replace(/ ?> ?/g, " >")
    .trim()
    .split(" ")
    .map((part) => ({
      names: part.match(/\[[^\]]+\]|[.#:]?[^.#:>[]+/g) ?? [],
      isChild: part.startsWith(">"),
    }))
    .reverse();

const maxValueLength = 200;

function variablesOf(declarations: string): ReadonlyMap<string, string> {
  const variables = new Map<string, string>();
  for (const declaration of declarations.split(";")) {
    const [name = "", value = ""] = declaration.split(":", 2).map((part) => part.trim());
    if (name.startsWith("--") && value.length <= maxValueLength) variables.set(name, value);
  }
  return variables;
}

/** Variables may refer to others. */
const maxVariableDepth = 5;

function withValues(declarations: string, variables: ReadonlyMap<string, string>): string {
  let text = declarations;
  for (let depth = 0; depth < maxVariableDepth && text.includes("var(") && text.length < 10_000; depth += 1)
    text = text.replace(
      /var\(\s*(--[\w-]+)\s*(?:,\s*([^()]*))?\)/g,
      (_, name: string, otherwise = "") => variables.get(name) ?? otherwise,
    );
  return text;
}

/** Returns the styles for an element. Rules with a higher specificity override others. */
export function styleOfElement(element: HtmlElement, { rules }: CardStyles): CSSProperties {
  if (rules.size === 0) return {};
  const matchingRules = [...namesOf(element)].flatMap(
    (name) => rules.get(name)?.filter(({ path }) => matches(element, path)) ?? [],
  );
  return matchingRules
    .sort((one, other) => one.weight - other.weight)
    .reduce<CSSProperties>(
      (weaker, { style }) => ({
        ...(style.backgroundColor === "transparent" ? withoutBackground(weaker) : weaker),
        ...style,
      }),
      {},
    );
}

/** Removes a background and the text colour chosen for it, which may be unreadable without it. */
function withoutBackground(style: CSSProperties): CSSProperties {
  const ground = backgroundStyle(String(style.backgroundColor ?? ""));
  return Object.fromEntries(
    Object.entries(style).filter(([name, value]) => ground[name as keyof CSSProperties] !== value),
  );
}

function matches(element: HtmlElement, path: readonly SelectorPart[]): boolean {
  let place: HtmlElement | undefined = element;
  let isNext = true;
  for (const { names, isChild } of path) {
    while (place && !names.every((name) => isNamed(place!, name))) {
      if (isNext) return false;
      place = parentOf(place);
    }
    if (!place) return false;
    place = parentOf(place);
    isNext = isChild;
  }
  // Selectors for the card were removed from the path. So a child of the card has no ancestor left.
  return !isNext || !place;
}

const parentOf = ({ parentNode }: HtmlElement): HtmlElement | undefined =>
  parentNode && "tagName" in parentNode ? parentNode : undefined;

const isNamed = (element: HtmlElement, name: string) =>
  name.startsWith(":") ? isAt(element, name) : namesOf(element).has(name);

/** Comparing each of a thousand siblings with all others would freeze the phone. */
const maxSiblings = 200;

function isAt(element: HtmlElement, name: string): boolean {
  if (name === ":empty") return element.childNodes.length === 0;
  const [, end, kind, position] = /^:(first|last|nth)-([a-z-]+)\(?(\w*)/.exec(name) ?? [];
  const nodes = element.parentNode?.childNodes ?? [];
  const siblings = (nodes.length > maxSiblings ? [] : nodes)
    .filter(isElement)
    .filter(({ tagName }) => kind === "child" || tagName === element.tagName);
  const place = siblings.indexOf(element) + 1;
  if (place === 0) return false;
  if (end === "last") return place === siblings.length;
  return (position || "1") === String(place) || position === (place % 2 ? "odd" : "even");
}

const namesCache = new WeakMap<HtmlElement, ReadonlySet<string>>();

function namesOf(element: HtmlElement): ReadonlySet<string> {
  const cachedNames = namesCache.get(element);
  if (cachedNames) return cachedNames;
  const classes = (attributeOf(element, "class") ?? "").split(/\s+/).map((name) => `.${name}`);
  const attributes = element.attrs.flatMap(({ name, value }) => [`[${name}]`, `[${name}=${value}]`]);
  const names = new Set([element.tagName, `#${attributeOf(element, "id")}`, ...classes, ...attributes]);
  namesCache.set(element, names);
  return names;
}
