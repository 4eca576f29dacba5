import { decodeEntities } from "../../core/text/html";
import { isDrawn, isKnownSelector, pageBlack, pageWhite } from "./drawnStyles";
import { type Declaration, declarationsOf, readStyleSheet, type SheetRule } from "./readStyleSheet";
import type { RenderedCardSides } from "./renderCardSides";
import { styleFilesOf } from "./styleFiles";

interface StyledCard {
  /** The question and answer formats of the card's template. */
  readonly formats: readonly string[];
  readonly css: string;
  readonly sides: Pick<RenderedCardSides, "questionHtml" | "answerHtml">;
}

/** The style sheet of the note type, and those that a card brings along. */
export const styleSheetsOf = (css: string, html: string): string[] => [
  css,
  ...Array.from(html.matchAll(/<style\b[^<>]*>([^<]*)/gi), ([, style]) => style!),
];

const scripted = /<script\b|<[a-z][^<>]{0,9000}\s(?:on[a-z]+\s*=|href\s*=\s*["']?\s*javascript:)/i;
const styled = /<[a-z][^<>]{0,2000}?\sstyle\s*=\s*(?:"([^"<>]*)|'([^'<>]*))/gi;

/**
 * Whether a card says only in a page of its own what its author meant: where scripts take part, and where its style sheet
 * has more to say of it than the app's own view goes by. That would show masks beside their pictures, answers open, nouns
 * without their articles, and tables as lines.
 */
export function needsOwnPage({ formats, css, sides: { questionHtml, answerHtml } }: StyledCard): boolean {
  const html = questionHtml + answerHtml;
  // Image masks are the app's own to draw.
  if (html.includes("data-io-data=")) return false;
  if (formats.some((format) => scripted.test(format))) return true;
  // Fractions and powers are elements there, which only a page sets as such, and lists to pick from open only in one.
  if (/<(?:math|select|meter|progress)\b/i.test(html)) return true;
  if (styleFilesOf(css).length || styleFilesOf(html).length) return true;
  // Dictionaries draw the pitch of a word as a line laid over it.
  const ownStyles = new Set(Array.from(html.matchAll(styled), ([, double, single]) => double ?? single!));
  const isMissed = (declaration: Declaration) =>
    isLost(declaration) && (!isVariable(declaration) || css.includes(declaration[0]));
  if ([...ownStyles].some((style) => declarationsOf(decodeEntities(style)).some(isMissed))) return true;
  const selectors = styleSheetsOf(css, html).flatMap(tellingSelectors);
  if (selectors.length === 0) return false;
  const names = namesIn(html);
  return selectors.some((selector) => concerns(selector, names));
}

/** These change nothing that is read: room, sizes, typefaces, shadows and movements. Properties begin with these words. */
const harmlessNames = String.raw`mso margin padding min- max- width height inline-size block-size top right bottom left inset
  z-index float clear overflow overscroll scroll box- object- aspect-ratio image-rendering resize zoom opacity size src
  font(?!-weight|-style) line letter- word- white-space text-(?!emphasis|decoration|orientation|combine) tab- hyph
  vertical-align ruby- direction unicode-bidi quotes content list counter- orphans widows page-break break- speak print-
  caption-side empty-cells table-layout border-(?:collapse|spacing|(?:\w+-\w+-)?radius) outline background-(?!image|color)
  align- justify- place- flex(?!-direction|-flow) gap row-gap column-(?!count|width) grid-(?:\w+-)?gap contain isolation
  transition animation will-change perspective backface mix-blend backdrop cursor pointer-events user- touch- tap-
  appearance caret accent-color color-scheme`;
const harmlessName = new RegExp(`^(?:-\\w+-)?(?:${harmlessNames.replace(/\s+/g, "|")})`);
const harmlessValue =
  /^(?:|none|normal|auto|initial|inherit|unset|revert|0|1fr|currentcolor|static|relative|sticky|(?:(?:translate\w*\([^)]*|scale\w*\([^)-]*[1-9][^)-]*)\)\s*)+|(?:drop-shadow|invert|grayscale|sepia|saturate|hue-rotate|(?:brightness|contrast)(?!\(0%?\)))\(.*)$/i;

const isHarmless = ([name, value]: Declaration): boolean =>
  harmlessName.test(name) ||
  harmlessValue.test(value) ||
  (name === "color" && pageBlack.test(value)) ||
  (name.startsWith("background") && pageWhite.test(value)) ||
  // What the browser does not know, such as a slip of the pen, does nothing on a page either.
  globalThis.CSS?.supports(name, value) === false;

/** The app's own view knows those of the whole card. */
const isVariable = ([name]: Declaration): boolean => name.startsWith("--");

const isLost = (declaration: Declaration): boolean => !isDrawn(...declaration) && !isHarmless(declaration);

const hiding =
  /(?:^|[;\s])(?:display\s*:\s*none\b|visibility\s*:\s*hidden|(?:opacity|font-size)\s*:\s*0(?:\.0*|px)?\s*(?:[;!]|$)|(?:-webkit-)?text-fill-color\s*:\s*transparent|color\s*:\s*transparent)/i;
const folding = /(?:^|[;\s])(?:max-)?height\s*:\s*0(?:px|%)?\s*(?:[;!]|$)/i;

function isHiding(declarations: string, list: readonly Declaration[]): boolean {
  const wishes = new Map(list);
  const ink = wishes.get("color");
  return (
    hiding.test(declarations) ||
    (wishes.get("overflow") === "hidden" && folding.test(declarations)) ||
    // Black on black, until a finger lies on it.
    (ink !== undefined && ink === (wishes.get("background-color") ?? wishes.get("background")))
  );
}

/** Quotation marks, brackets, dots and small pictures. An article, an arrow, a tick or the number of a step says something. */
const decoration =
  /^(?:none|normal|initial|inherit|\w+-quote|(["'])(?:[\p{Pi}\p{Pf}\p{Ps}\p{Pe}\p{Co}"'/•·●○▪■◆►▶▸★☆✦❖]|(?![✅❌❎✔✖☑☒➡⬅⬆⬇])\p{Extended_Pictographic}\uFE0F?)?\s?\1)$/u;
const signCode = /\\([\da-f]{1,6})\s?/gi;
const isWriting = ([name, value]: Declaration): boolean =>
  name === "content" &&
  !decoration.test(
    value.replace(signCode, (_, code) => String.fromCodePoint(Math.min(Number.parseInt(code, 16), 0x10ffff))),
  );

/** Other media, the dark of the device, in place of which the app has its own, and screens that are no phone's. */
const elsewhere =
  /@(?:-\w+-)?(?:keyframes|font-face|page)|\bprint\b|prefers-|min-width\s*:\s*(?:(?:4[5-9]|[5-9]\d|\d{3,})\dpx|(?:[3-9]\d|\d{3})[\d.]*r?em)/i;
/** What happens only under a finger, and what shows nothing. */
const passing = /:(?:hover|active|focus|visited|link|checked|target|disabled|empty)|\[open\]/;
const cardItself = /^(?:[\s>*]|:root|html|body|#qa|\.card(?![\w-])|\.night_?mode)*$/i;
/** The app has a look of its own for these. */
const ownLook = /(?:\.cloze[\w-]*|\b[hb]r)$/;

const knownTelling = new WeakMap<readonly SheetRule[], readonly string[]>();

/** Of the rules that the app's own view cannot follow. */
function tellingSelectors(css: string): readonly string[] {
  const rules = readStyleSheet(css);
  let selectors = knownTelling.get(rules);
  if (!selectors) {
    selectors = rules.flatMap((rule) => rule.selectors.filter(tellingOf(rule)));
    knownTelling.set(rules, selectors);
  }
  return selectors;
}

function tellingOf({ declarations, within }: SheetRule): (selector: string) => boolean {
  const list = declarationsOf(declarations);
  const hides = isHiding(declarations, list);
  const lost = list.filter(isLost);
  const isHarmful = list.some((declaration) => !isHarmless(declaration));
  return (selector) => {
    if (elsewhere.test(`${within} ${selector}`) || passing.test(selector)) return false;
    if (/::?(?:before|after|marker)/.test(selector))
      return !ownLook.test(selector.replace(/::?\w+$/, "")) && list.some(isWriting);
    if (selector.includes("::")) return false;
    if (cardItself.test(selector)) return lost.some(([name]) => /^(?:writing-mode|column)/.test(name));
    if (hides || ownLook.test(selector)) return hides;
    return !within && isKnownSelector(selector) ? lost.length > 0 : isHarmful;
  };
}

/** Set by the app itself, so that every card has them. */
const ownNames = new Set([".card", ".nightMode", ".night_mode"]);

/** Whether a rule means anything on this card. Other programs' buttons and devices do not concern it. */
function concerns(selector: string, present: ReadonlySet<string>): boolean {
  const plain = selector.replace(/:not\([^)]*\)|::?(?:before|after|marker)/g, "");
  const names = (plain.match(/[.#][^\s.#:>+~()[\]]+|\[[\w-]+/g) ?? []).filter((name) => !ownNames.has(name));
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
