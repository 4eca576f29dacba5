import type { CSSProperties } from "react";
import { isPlainProperty, pageBlack, pageWhite } from "../../drawnStyles";
import { type Declaration, declarationsOf } from "../../readStyleSheet";

/** Whatever keeps a line from breaking would let it run out of the screen. */
const lineBreaks = new Map([
  ["pre", "pre-wrap"],
  ["pre-wrap", "pre-wrap"],
  ["pre-line", "pre-line"],
]);

/** What browsers wrote beside the colour of a highlighter. */
const noPicture = /\s*none repeat scroll 0\S* 0\S*\s*/;

const listMarker = /\b(?:none|disc|circle|square|decimal|(?:lower|upper)-[a-z]+)\b/i;

const displayValues = new Set(
  "none block inline inline-block table-row table-cell flex inline-flex grid inline-grid".split(" "),
);

/** Between words, and not around a part of a page that was copied. */
const smallMargin = /^(?:[0-2]?(?:\.\d+)?em|[12]?\d(?:\.\d+)?px)$/i;

/** The sizes of `<font size="1">` to `<font size="7">`, and the words that mean the same. */
const namedSizes = new Map(
  Object.entries({
    "1": "0.7em",
    "2": "0.85em",
    "3": "1em",
    "4": "1.15em",
    "5": "1.4em",
    "6": "1.75em",
    "7": "2.2em",
    "xx-small": "0.7em",
    "x-small": "0.75em",
    small: "0.85em",
    medium: "1em",
    large: "1.15em",
    "x-large": "1.4em",
    "xx-large": "1.75em",
    "xxx-large": "2.2em",
    smaller: "0.85em",
    larger: "1.2em",
  }),
);

const pixelsPerUnit: Record<string, number> = { px: 1, pt: 4 / 3, pc: 16, rem: 16 };

/** Of a word, so that it keeps to one line. */
export const largestSize = "4rem";

/**
 * Sizes follow the learner's text size, and stay within what can be read on a phone. From `usual` pixels on, they are
 * not meant to be smaller than the text around them, which the app may have made larger.
 */
export function parseFontSize(value: string, usual = Number.POSITIVE_INFINITY): string | undefined {
  const named = namedSizes.get(value.toLowerCase());
  if (named) return named;
  const [, number, unit = ""] = /^([\d.]+)(px|pt|pc|rem|em|%)$/i.exec(value) ?? [];
  if (!number) return undefined;
  const size = Number.parseFloat(number) / (unit === "%" ? 100 : 1);
  const pixels = pixelsPerUnit[unit.toLowerCase()];
  if (!pixels) return `${Math.min(Math.max(size, 0.6), 3)}em`;
  const fitted = `${Math.min(Math.max((size * pixels) / 16, 0.8), Number.parseFloat(largestSize))}rem`;
  return size * pixels < usual || fitted === largestSize ? fitted : `max(var(--text-size), ${fitted})`;
}

/** Every notation that the browser knows; old editors also write hex digits without the "#". */
function parseColor(value: string): string | undefined {
  const color = value.trim();
  if (/^[\da-f]{6}$/i.test(color)) return `#${color}`;
  if (/^#[\da-f]{3,8}$/i.test(color) || /^[a-z]+$/i.test(color)) return color;
  return /^(rgb|hsl|hwb|lab|lch|oklab|oklch)a?\([\d\s.,%/a-z+-]*\)$/i.test(color) ? color : undefined;
}

/** Made lighter or darker where the theme would swallow it. It sets the bounds, and a card's own ground lifts them. */
const withinTheme = (color: string) =>
  `oklch(from ${color} clamp(var(--card-ink-from, 0), l, var(--card-ink-to, 1)) c h)`;

/** A text colour that can be read in every theme. */
export function inkStyle(value: string): CSSProperties {
  const isNamed = /^\s*var\(--[\w-]+\)\s*$/.test(value);
  const color = isNamed ? value : pageBlack.test(value.trim()) ? undefined : parseColor(value);
  return color ? { color: withinTheme(color) } : {};
}

/** Less than half there: the page shows through, and its text stays as it is. */
const veil = /(?:,.*,.*,|\/)\s*(?:0?\.[0-4]\d*|[0-4]?\d%)\s*\)$/;

/** Of a gradient, or of what lies beneath a picture. */
export const firstColor = (value: string) =>
  /#[\da-f]{3,8}\b|\b(?:rgb|hsl)a?\([^)]*\)/i.exec(value.slice(0, 500))?.[0] ?? "";

/** No colour is longer. A value of thousands of commas would hold up the phone for minutes. */
const longestColor = 100;

/** A background, with text that can be read on it in every theme. */
export function groundStyle(value: string): CSSProperties {
  if (value.length > longestColor) return {};
  if (veil.test(value)) return { backgroundColor: parseColor(value) };
  const color = pageWhite.test(value.trim()) ? undefined : parseColor(value);
  if (!color) return {};
  return {
    backgroundColor: color,
    color: `oklch(from ${color} clamp(0, (0.64 - l) * 1000, 1) 0 0)`,
    "--card-ink-from": 0,
    "--card-ink-to": 1,
    "--card-accent": "color-mix(in oklab, currentcolor 75%, var(--brand))",
  } as CSSProperties;
}

/** Such a rule takes back the ground that another one gives. */
export const isNoGround = (value: string) => /^(?:none|transparent|initial|unset)$/i.test(value.trim());

const borderBlack = /\b(?:black|windowtext|rgb\(0, ?0, ?0\))|#0{3}(?:0{3})?\b/gi;
const borderGrey = /#(?:([1-4])\1\1|([1-4][\da-f])\2\2)\b/gi;

/** Black lines, such as those of a fraction or a gap, would be lost in the dark. */
export const fitBorder = (value: string) =>
  value.replace(borderBlack, "currentcolor").replace(borderGrey, withinTheme);

const camelCase = (name: string) => name.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());

/** "italic bold 40px/1.2 Georgia" says several things at once. */
function readFont(value: string): Declaration[] {
  const [, style = "", size = "", family = ""] =
    /^([a-z\d\s-]{0,50}?)([\d.]+[a-z%]+)(?:\s*\/\s*[\d.]+[a-z%]*)?\s+(.*)$/i.exec(value) ?? [];
  if (!size) return [];
  const weight = /\b(?:bold|[1-9]00)\b/i.exec(style)?.[0];
  return [
    ["font-size", size],
    ["font-family", family],
    ...(weight ? [["font-weight", weight] as const] : []),
    ...(/italic|oblique/i.test(style) ? [["font-style", "italic"] as const] : []),
  ];
}

/** What only a style sheet may set: an author's own wish there, and in a style attribute what pasted text brings along. */
const sheetProperty = /^(?:margin|(?:max-)?height|text-align$)/;

interface StyleOrigin {
  readonly isOfSheet: boolean;
  readonly isPasted: boolean;
}

/** What one declaration comes to, all but the colour of the text. */
function styleOf([name, value]: Declaration, { isOfSheet, isPasted }: StyleOrigin): CSSProperties {
  const asItIs = { [camelCase(name)]: value };
  if (isOfSheet && sheetProperty.test(name) && !value.includes("-")) return asItIs;
  // What a card leaves to the app, it may centre.
  if (name === "text-align" && /^(left|start)$/i.test(value)) return {};
  // It takes back a part of a margin that is not there, and would push the first letters out of the card.
  if (name === "text-indent" && !isOfSheet && value.startsWith("-")) return {};
  // Spreadsheets write it on every table, which as such is never narrower than its words.
  if (name === "width" && !isOfSheet && /^0(?:px|pt)?$/.test(value)) return {};
  if (/^background(?:-color|-image)?$/.test(name)) {
    if (isOfSheet && name !== "background-image" && isNoGround(value))
      return { backgroundColor: "transparent" };
    return groundStyle(value.includes("gradient(") ? firstColor(value) : value.replace(noPicture, ""));
  }
  // In place of blanks, authors also push words apart.
  if (name === "float" && /^(?:left|right)$/.test(value)) return { marginInline: "0.35em" };
  if (/^margin-(?:left|right)$/.test(name) && smallMargin.test(value)) return asItIs;
  // The usual card has 20 pixels, and the pages that texts are copied from 14 or more.
  if (name === "font-size")
    return { fontSize: parseFontSize(value, isOfSheet ? 20 : isPasted ? 14 : undefined) };
  if (name === "list-style") return { listStyleType: listMarker.exec(value)?.[0] };
  // "visible" would show through a hidden page of the app.
  if (name === "visibility" && value === "hidden") return asItIs;
  if (name === "white-space") return { whiteSpace: lineBreaks.get(value) };
  if (name === "display" && displayValues.has(value)) return asItIs;
  // Nobody can scroll a card sideways. "none" and the like leave it at that.
  if (name === "max-width" && /^[\d.]+[a-z%]+$/i.test(value)) return { maxWidth: `min(${value}, 100%)` };
  if (!isPlainProperty(name) || /url\(|var\(/i.test(value)) return {};
  return name.startsWith("border") ? { [camelCase(name)]: fitBorder(value) } : asItIs;
}

/** The style attribute of an element of a card, or a rule of its style sheet, as far as it concerns the text. */
export function applyInlineStyles(styleText: string, isOfSheet = false): CSSProperties {
  const declarations = declarationsOf(styleText).flatMap((declaration) =>
    // Pasted text carries the small type of its page.
    isOfSheet && declaration[0] === "font" ? readFont(declaration[1]) : [declaration],
  );
  // With its typeface, text brings the small type of the page that it was copied from. A size alone is its author's wish.
  const isPasted = !isOfSheet && declarations.some(([name]) => name === "font-family");
  const style: CSSProperties = {};
  let ink: CSSProperties = {};
  for (const declaration of declarations)
    if (declaration[0] === "color") ink = inkStyle(declaration[1]);
    else Object.assign(style, styleOf(declaration, { isOfSheet, isPasted }));
  return {
    // Pages that texts are copied from are wider than a phone.
    ...(style.width && { minWidth: 0, maxWidth: "100%" }),
    // Its table is only as wide as its words, which would run together.
    ...(style.display === "table-cell" && { paddingInline: "0.25em" }),
    ...style,
    ...ink,
  };
}
