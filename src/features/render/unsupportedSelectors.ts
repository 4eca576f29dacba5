import { type Declaration, declarationsOf, readStyleSheet, type SheetRule } from "./readStyleSheet";
import { isSupportedDeclaration, isSupportedSelector, pageBlack, pageWhite } from "./supportedStyles";

/** Prefixes of properties that do not change what a card says, such as spacing, sizes and animations. */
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

/** Enough to recognize any harmless value. Matching an endless one would freeze the phone. */
const maxValueLength = 200;

function isHarmless([name, whole]: Declaration): boolean {
  const value = whole.slice(0, maxValueLength);
  return (
    harmlessName.test(name) ||
    harmlessValue.test(value) ||
    (name === "color" && pageBlack.test(value)) ||
    (name.startsWith("background") && pageWhite.test(value)) ||
    // On a page, the browser would also ignore what it does not know, such as a typo.
    globalThis.CSS?.supports(name, whole) === false
  );
}

/** Whether the native view ignores a declaration that matters. */
export const isUnsupported = (declaration: Declaration): boolean =>
  !isSupportedDeclaration(...declaration) && !isHarmless(declaration);

const hiding =
  /(?:^|[;\s])(?:display\s*:\s*none\b|visibility\s*:\s*hidden|(?:opacity|font-size)\s*:\s*0(?:\.0*|px)?\s*(?:[;!]|$)|(?:-webkit-)?text-fill-color\s*:\s*transparent|color\s*:\s*transparent)/i;
const zeroHeight = /(?:^|[;\s])(?:max-)?height\s*:\s*0(?:px|%)?\s*(?:[;!]|$)/i;

function isHiding(declarations: string, list: readonly Declaration[]): boolean {
  const values = new Map(list);
  const ink = values.get("color");
  return (
    hiding.test(declarations) ||
    (values.get("overflow") === "hidden" && zeroHeight.test(declarations)) ||
    // Text in the colour of its background, which shows only when it is touched.
    (ink !== undefined && ink === (values.get("background-color") ?? values.get("background")))
  );
}

/** Quotation marks, brackets, bullets and small pictures. An article, an arrow or a tick has a meaning. */
const decoration =
  /^(?:none|normal|initial|inherit|\w+-quote|(["'])(?:[\p{Pi}\p{Pf}\p{Ps}\p{Pe}\p{Co}"'/•·●○▪■◆►▶▸★☆✦❖]|(?![✅❌❎✔✖☑☒➡⬅⬆⬇])\p{Extended_Pictographic}\uFE0F?)?\s?\1)$/u;
const signCode = /\\([\da-f]{1,6})\s?/gi;
const isAddedText = ([name, value]: Declaration): boolean =>
  name === "content" &&
  !decoration.test(
    value.replace(signCode, (_, code) => String.fromCodePoint(Math.min(Number.parseInt(code, 16), 0x10ffff))),
  );

/** Rules for print, for the device's dark mode (the app has its own) and for screens larger than phones. */
const otherMedia =
  /@(?:-\w+-)?(?:keyframes|font-face|page)|\bprint\b|prefers-|min-width\s*:\s*(?:(?:4[5-9]|[5-9]\d|\d{3,})\dpx|(?:[3-9]\d|\d{3})[\d.]*r?em)/i;
/** States that need a touch, and elements without content. */
const temporaryStates = /:(?:hover|active|focus|visited|link|checked|target|disabled|empty)|\[open\]/;
const pseudoText = /::?(?:before|after|marker)/;
const cardItself = /^(?:[\s>*]|:root|html|body|#qa|\.(?:card\d*|mobile)(?![\w-])|\.night_?mode)*$/i;
/** The app styles these itself. */
const styledByApp = /(?:\.cloze[\w-]*|\b[hb]r)$/;

export interface UnsupportedSelector {
  readonly selector: string;
  /** Whether the rule only changes position or look, and neither hides nor adds text. */
  readonly isArrangement: boolean;
}

const cache = new WeakMap<readonly SheetRule[], readonly UnsupportedSelector[]>();

/** Selectors of all rules that matter for what a card says, but that the native view cannot follow. */
export function unsupportedSelectors(css: string): readonly UnsupportedSelector[] {
  const rules = readStyleSheet(css);
  let selectors = cache.get(rules);
  if (!selectors) {
    selectors = rules.flatMap(readRule);
    cache.set(rules, selectors);
  }
  return selectors;
}

function readRule({ selectors, declarations, within }: SheetRule): UnsupportedSelector[] {
  const list = declarationsOf(declarations);
  const isHidden = isHiding(declarations, list);
  const hasAddedText = list.some(isAddedText);
  const unsupported = list.filter(isUnsupported);
  const isRelevant = list.some((declaration) => !isHarmless(declaration));

  const needsPage = (selector: string) => {
    if (otherMedia.test(`${within} ${selector}`) || temporaryStates.test(selector)) return false;
    if (pseudoText.test(selector)) return hasAddedText && !styledByApp.test(selector.replace(pseudoText, ""));
    if (selector.includes("::")) return false;
    if (cardItself.test(selector)) return unsupported.some(([name]) => /^(?:writing-mode|column)/.test(name));
    if (isHidden || styledByApp.test(selector)) return isHidden;
    return !within && isSupportedSelector(selector) ? unsupported.length > 0 : isRelevant;
  };
  return selectors
    .filter(needsPage)
    .map((selector) => ({ selector, isArrangement: !isHidden && !pseudoText.test(selector) }));
}
