import { decodeEntities } from "../../core/text/html";
import { cardNames } from "./cardNames";
import { type Declaration, declarationsOf } from "./readStyleSheet";
import type { RenderedCardSides } from "./renderCardSides";
import { styleFilesOf } from "./styleFiles";
import { isUnsupported, unsupportedSelectors } from "./unsupportedSelectors";

interface StyledCard {
  /** The question and answer formats of the card's template. */
  readonly formats: readonly string[];
  readonly css: string;
  readonly cardOrdinal?: number;
  readonly sides: Pick<RenderedCardSides, "questionHtml" | "answerHtml"> & Partial<RenderedCardSides>;
}

/** The style sheet of the note type, and the `<style>` elements of the card. */
export const styleSheetsOf = (css: string, html: string): string[] => [
  css,
  ...Array.from(html.matchAll(/<style\b[^<>]*>([^<]*)/gi), ([, style]) => style!),
];

const scripted = /<script\b|<[a-z][^<>]{0,9000}\s(?:on[a-z]+\s*=|href\s*=\s*["']?\s*javascript:)/i;

/**
 * Whether a card must be shown as a page in a frame, because it has scripts or CSS that the native view does
 * not support. The native view would show masks beside their pictures, hidden answers, nouns without the
 * articles that CSS adds, and tables as lines.
 */
export function needsOwnPage({ formats, css, cardOrdinal = 0, sides }: StyledCard): boolean {
  const html = sides.questionHtml + sides.answerHtml;
  // The native view draws image masks itself.
  if (html.includes("data-io-data=")) return false;
  if (formats.some((format) => scripted.test(format))) return true;
  // The native view supports none of these elements.
  if (/<(?:math|select|meter|progress)\b/i.test(html)) return true;
  if (styleFilesOf(css).length || styleFilesOf(html).length) return true;
  // The native view draws the options of a choice question itself, however their author arranged them.
  const isChoice = sides.questionTokens?.some(({ kind }) => kind === "choiceGroup");
  const needsPage = (declaration: Declaration) =>
    // Pasted text defines hundreds of variables that no rule uses.
    isUnsupported(declaration) && (!declaration[0].startsWith("--") || css.includes(declaration[0]));
  if (!isChoice && styleAttributesIn(html).some((style) => declarationsOf(style).some(needsPage)))
    return true;
  const selectors = styleSheetsOf(css, html)
    .flatMap(unsupportedSelectors)
    .filter(({ isArrangement }) => !isChoice || !isArrangement);
  if (selectors.length === 0) return false;
  const htmlNames = namesIn(html);
  const cardSelectors = cardNames(cardOrdinal);
  return selectors.some(({ selector }) => matchesCard(selector, htmlNames, cardSelectors));
}

/** Reads the style attributes. Dictionaries, for example, draw the pitch of a word as a positioned line. */
function styleAttributesIn(html: string): string[] {
  const styled = /<[a-z][^<>]{0,2000}?\sstyle\s*=\s*(?:"([^"<>]*)|'([^'<>]*))/gi;
  const styles = new Set(Array.from(html.matchAll(styled), ([, double, single]) => double ?? single!));
  return [...styles].map(decodeEntities);
}

/** Whether a selector matches anything on this card. Many are for other programs' buttons and devices. */
function matchesCard(selector: string, htmlNames: ReadonlySet<string>, cardSelectors: ReadonlySet<string>) {
  const plain = selector.replace(/:not\([^)]*\)|::?(?:before|after|marker)/g, "");
  const names = (plain.match(/[.#][^\s.#:>+~()[\]]+|\[[\w-]+/g) ?? []).filter(
    (name) => !cardSelectors.has(name),
  );
  // The app shows and hides hints itself.
  if (names.join() === ".hint") return false;
  const [, tag] = /([a-z][a-z\d]*)\s*$/i.exec(plain.replace(/[.#:[][^\s>+~]*/g, "")) ?? [];
  return names.every((name) => htmlNames.has(name)) && (!tag || htmlNames.has(tag.toLowerCase()));
}

/** All tags, attributes, classes and ids as selectors. Collected once for thousands of rules. */
function namesIn(html: string): ReadonlySet<string> {
  const names = new Set<string>();
  const markup = /<([a-z][a-z\d]*)|\s([a-z][\w-]*)\s*=\s*(?:"([^"<>]*)|'([^'<>]*)|([^\s"'<>]+))/gi;
  for (const [, tag, attribute, ...values] of html.matchAll(markup)) {
    if (tag) names.add(tag.toLowerCase());
    if (!attribute) continue;
    names.add(`[${attribute}`);
    const sign = { class: ".", id: "#" }[attribute.toLowerCase()];
    const value = values.find((each) => each !== undefined);
    if (sign && value) for (const name of value.split(/\s+/)) names.add(sign + name);
  }
  return names;
}
