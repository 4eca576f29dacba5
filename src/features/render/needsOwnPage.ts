import { decodeEntities } from "../../core/text/html";
import { cardNames } from "./cardNames";
import { type Declaration, declarationsOf } from "./readStyleSheet";
import type { RenderedCardSides } from "./renderCardSides";
import { styleFilesOf } from "./styleFiles";
import { isLost, tellingSelectors } from "./tellingSelectors";

interface StyledCard {
  /** The question and answer formats of the card's template. */
  readonly formats: readonly string[];
  readonly css: string;
  readonly cardOrdinal?: number;
  readonly sides: Pick<RenderedCardSides, "questionHtml" | "answerHtml"> & Partial<RenderedCardSides>;
}

/** The style sheet of the note type, and those that a card brings along. */
export const styleSheetsOf = (css: string, html: string): string[] => [
  css,
  ...Array.from(html.matchAll(/<style\b[^<>]*>([^<]*)/gi), ([, style]) => style!),
];

const scripted = /<script\b|<[a-z][^<>]{0,9000}\s(?:on[a-z]+\s*=|href\s*=\s*["']?\s*javascript:)/i;

/**
 * Whether a card says only in a page of its own what its author meant: where scripts take part, and where its style sheet
 * has more to say of it than the app's own view goes by. That would show masks beside their pictures, answers open, nouns
 * without their articles, and tables as lines.
 */
export function needsOwnPage({ formats, css, cardOrdinal = 0, sides }: StyledCard): boolean {
  const html = sides.questionHtml + sides.answerHtml;
  // Image masks are the app's own to draw.
  if (html.includes("data-io-data=")) return false;
  if (formats.some((format) => scripted.test(format))) return true;
  // Fractions and powers are elements there, which only a page sets as such, and lists to pick from open only in one.
  if (/<(?:math|select|meter|progress)\b/i.test(html)) return true;
  if (styleFilesOf(css).length || styleFilesOf(html).length) return true;
  // The options of a question are the app's own, too, however their author arranged them.
  const isChoice = sides.questionTokens?.some(({ kind }) => kind === "choiceGroup");
  const isMissed = (declaration: Declaration) =>
    // Pasted text names hundreds of variables that nobody asks for.
    isLost(declaration) && (!declaration[0].startsWith("--") || css.includes(declaration[0]));
  if (!isChoice && ownStylesIn(html).some((style) => declarationsOf(style).some(isMissed))) return true;
  const telling = styleSheetsOf(css, html)
    .flatMap(tellingSelectors)
    .filter(({ isArrangement }) => !isChoice || !isArrangement);
  if (telling.length === 0) return false;
  const present = namesIn(html);
  const ofCard = cardNames(cardOrdinal);
  return telling.some(({ selector }) => concerns(selector, present, ofCard));
}

/** Dictionaries, for one, draw the pitch of a word as a line laid over it. */
function ownStylesIn(html: string): string[] {
  const styled = /<[a-z][^<>]{0,2000}?\sstyle\s*=\s*(?:"([^"<>]*)|'([^'<>]*))/gi;
  const styles = new Set(Array.from(html.matchAll(styled), ([, double, single]) => double ?? single!));
  return [...styles].map(decodeEntities);
}

/** Whether a rule means anything on this card. Other programs' buttons and devices do not concern it. */
function concerns(selector: string, present: ReadonlySet<string>, ofCard: ReadonlySet<string>): boolean {
  const plain = selector.replace(/:not\([^)]*\)|::?(?:before|after|marker)/g, "");
  const names = (plain.match(/[.#][^\s.#:>+~()[\]]+|\[[\w-]+/g) ?? []).filter((name) => !ofCard.has(name));
  // The app opens and closes hints in its own way.
  if (names.join() === ".hint") return false;
  const [, tag] = /([a-z][a-z\d]*)\s*$/i.exec(plain.replace(/[.#:[][^\s>+~]*/g, "")) ?? [];
  return names.every((name) => present.has(name)) && (!tag || present.has(tag.toLowerCase()));
}

/** All tags, attributes, classes and ids, as selectors begin them. Read once: a style sheet may have thousands of rules. */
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
