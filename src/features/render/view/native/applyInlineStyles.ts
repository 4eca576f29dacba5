import type { CSSProperties } from "react";
import { type Declaration, declarationsOf } from "../../readStyleSheet";
import { isPlainProperty, pageBlack, pageWhite } from "../../supportedStyles";

/** Values that prevent line breaks are replaced, or long lines would leave the screen. */
const lineBreaks = new Map([
  ["pre", "pre-wrap"],
  ["pre-wrap", "pre-wrap"],
  ["pre-line", "pre-line"],
]);

/** Browsers used to add this to the colour of highlighted text. */
const noPicture = /\s*none repeat scroll 0\S* 0\S*\s*/;

const listMarker = /\b(?:none|disc|circle|square|decimal|(?:lower|upper)-[a-z]+)\b/i;

const displayValues = new Set(
  "none block inline inline-block table-row table-cell flex inline-flex grid inline-grid".split(" "),
);

/** Authors use small margins between words. Larger ones come from the layout of a copied page. */
const smallMargin = /^(?:[0-2]?(?:\.\d+)?em|[12]?\d(?:\.\d+)?px)$/i;

/** The sizes of `<font size="1">` to `<font size="7">`, and the equivalent keywords. */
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

/** The largest size at which a word still fits on one line. */
export const maxSize = "4rem";

/**
 * Converts a font size so that it follows the learner's text size and is readable on a phone. A size of at
 * least `usual` pixels is not meant to be small: it never gets smaller than the surrounding text, which the
 * app may have enlarged.
 */
export function parseFontSize(value: string, usual = Number.POSITIVE_INFINITY): string | undefined {
  const named = namedSizes.get(value.toLowerCase());
  if (named) return named;
  const [, number, unit = ""] = /^([\d.]+)(px|pt|pc|rem|em|%)$/i.exec(value) ?? [];
  if (!number) return undefined;
  const size = Number.parseFloat(number) / (unit === "%" ? 100 : 1);
  const pixels = pixelsPerUnit[unit.toLowerCase()];
  if (!pixels) return `${Math.min(Math.max(size, 0.6), 3)}em`;
  const fitted = `${Math.min(Math.max((size * pixels) / 16, 0.8), Number.parseFloat(maxSize))}rem`;
  return size * pixels < usual || fitted === maxSize ? fitted : `max(var(--text-size), ${fitted})`;
}

/** Supports every notation of CSS colours. Old editors also write hex digits without the "#". */
function parseColor(value: string): string | undefined {
  const color = value.trim();
  if (/^[\da-f]{6}$/i.test(color)) return `#${color}`;
  if (/^#[\da-f]{3,8}$/i.test(color) || /^[a-z]+$/i.test(color)) return color;
  return /^(rgb|hsl|hwb|lab|lch|oklab|oklch)a?\([\d\s.,%/a-z+-]*\)$/i.test(color) ? color : undefined;
}

/**
 * Adjusts the lightness of a colour so that it is readable in the theme. The theme sets the limits, and a
 * background from the card removes them.
 */
const withReadableLightness = (color: string) =>
  `oklch(from ${color} clamp(var(--card-ink-from, 0), l, var(--card-ink-to, 1)) c h)`;

/** Returns a text colour that is readable in every theme. */
export function inkStyle(value: string): CSSProperties {
  const isNamed = /^\s*var\(--[\w-]+\)\s*$/.test(value);
  const color = isNamed ? value : pageBlack.test(value.trim()) ? undefined : parseColor(value);
  return color ? { color: withReadableLightness(color) } : {};
}

/** Backgrounds with less than 50% opacity. The page shows through them, so the text keeps its colour. */
const translucentColor = /(?:,.*,.*,|\/)\s*(?:0?\.[0-4]\d*|[0-4]?\d%)\s*\)$/;

/** The first colour of a gradient, or of a background that also has a picture. */
export const firstColor = (value: string) =>
  /#[\da-f]{3,8}\b|\b(?:rgb|hsl)a?\([^)]*\)/i.exec(value.slice(0, 500))?.[0] ?? "";

/** No colour is longer. Matching a value of thousands of commas would freeze the phone for minutes. */
const maxColorLength = 100;

/** Returns a background with a text colour that is readable on it in every theme. */
export function backgroundStyle(value: string): CSSProperties {
  if (value.length > maxColorLength) return {};
  if (translucentColor.test(value)) return { backgroundColor: parseColor(value) };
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

/** Whether a rule removes the background of another one. */
export const clearsBackground = (value: string) => /^(?:none|transparent|initial|unset)$/i.test(value.trim());

const borderBlack = /\b(?:black|windowtext|rgb\(0, ?0, ?0\))|#0{3}(?:0{3})?\b/gi;
const borderGrey = /#(?:([1-4])\1\1|([1-4][\da-f])\2\2)\b/gi;

/** Replaces black and dark grey lines, such as those of fractions. The dark theme would hide them. */
export const fitBorder = (value: string) =>
  value.replace(borderBlack, "currentcolor").replace(borderGrey, withReadableLightness);

const camelCase = (name: string) => name.replace(/-([a-z])/g, (_, letter: string) => letter.toUpperCase());

/** Splits the `font` shorthand, such as "italic bold 40px/1.2 Georgia". */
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

/** Only used from style sheets. In a style attribute, these usually come from pasted text. */
const sheetProperty = /^(?:margin|(?:max-)?height|text-align$)/;

interface StyleOrigin {
  readonly isOfSheet: boolean;
  readonly isPasted: boolean;
}

/** Converts one declaration. The text colour is handled separately. */
function styleOf([name, value]: Declaration, { isOfSheet, isPasted }: StyleOrigin): CSSProperties {
  const unchanged = { [camelCase(name)]: value };
  if (isOfSheet && sheetProperty.test(name) && !value.includes("-")) return unchanged;
  // This is the default, so the app may still centre such text.
  if (name === "text-align" && /^(left|start)$/i.test(value)) return {};
  // A negative indent belongs to a margin that is not applied. It would move letters out of the card.
  if (name === "text-indent" && !isOfSheet && value.startsWith("-")) return {};
  // Spreadsheets set this on every table. Browsers ignore it there, but here tables are blocks.
  if (name === "width" && !isOfSheet && /^0(?:px|pt)?$/.test(value)) return {};
  if (/^background(?:-color|-image)?$/.test(name)) {
    if (isOfSheet && name !== "background-image" && clearsBackground(value))
      return { backgroundColor: "transparent" };
    return backgroundStyle(value.includes("gradient(") ? firstColor(value) : value.replace(noPicture, ""));
  }
  // Authors also use floats to separate words.
  if (name === "float" && /^(?:left|right)$/.test(value)) return { marginInline: "0.35em" };
  if (/^margin-(?:left|right)$/.test(name) && smallMargin.test(value)) return unchanged;
  // The default style sheet has 20 px, and the pages that texts are copied from have 14 px or more.
  if (name === "font-size")
    return { fontSize: parseFontSize(value, isOfSheet ? 20 : isPasted ? 14 : undefined) };
  if (name === "list-style") return { listStyleType: listMarker.exec(value)?.[0] };
  // "visible" would keep the text visible when the app hides the page around it.
  if (name === "visibility" && value === "hidden") return unchanged;
  if (name === "white-space") return { whiteSpace: lineBreaks.get(value) };
  if (name === "display" && displayValues.has(value)) return unchanged;
  // Cards cannot be scrolled sideways. Values such as "none" change nothing.
  if (name === "max-width" && /^[\d.]+[a-z%]+$/i.test(value)) return { maxWidth: `min(${value}, 100%)` };
  if (!isPlainProperty(name) || /url\(|var\(/i.test(value)) return {};
  return name.startsWith("border") ? { [camelCase(name)]: fitBorder(value) } : unchanged;
}

/** Converts a style attribute, or a rule of a style sheet, to the styles that the native view supports. */
export function applyInlineStyles(styleText: string, isOfSheet = false): CSSProperties {
  const declarations = declarationsOf(styleText).flatMap((declaration) =>
    // In a style attribute, `font` comes from pasted text, with the small size of the copied page.
    isOfSheet && declaration[0] === "font" ? readFont(declaration[1]) : [declaration],
  );
  // Text pasted with its font also has the small size of its page. A size alone is the author's choice.
  const isPasted = !isOfSheet && declarations.some(([name]) => name === "font-family");
  const style: CSSProperties = {};
  let ink: CSSProperties = {};
  for (const declaration of declarations)
    if (declaration[0] === "color") ink = inkStyle(declaration[1]);
    else Object.assign(style, styleOf(declaration, { isOfSheet, isPasted }));
  return {
    // The pages that texts are copied from are wider than a phone.
    ...(style.width && { minWidth: 0, maxWidth: "100%" }),
    // Without padding, the words of neighbouring cells would touch.
    ...(style.display === "table-cell" && { paddingInline: "0.25em" }),
    ...style,
    ...ink,
  };
}
