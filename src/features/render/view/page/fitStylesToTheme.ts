import { pageBlack } from "../../supportedStyles";
import {
  backgroundStyle,
  clearsBackground,
  firstColor,
  fitBorder,
  inkStyle,
} from "../native/applyInlineStyles";

/** The default rule of every note type: black text on a white card. */
const cardRule = /(?<=^|[},\s])\.card\d*\s*\{[^{}]*\}/g;

/** Adapts the style sheet of a note type to the app's theme, and removes the default black on white. */
export function fitStylesToTheme(css: string, isDark: boolean): string {
  if (isDark && !hasDarkStyles(css))
    return `:root{--card-ink-from:0.74;--card-ink-to:1}${adaptColorsToDark(css)}`;
  return css.replace(cardRule, (rule) => {
    const card = rule.replace(
      /\bbackground(?:-color)?\s*:\s*(?:white|#fff(?:fff)?)\b/gi,
      "background:transparent",
    );
    // A card with its own background keeps its text colour, too.
    if (/\bbackground(?:-color|-image)?\s*:(?!\s*transparent)/i.test(card)) return card;
    return card.replace(/(?<![\w-])color\s*:([^;}!]+)/gi, (whole, color: string) =>
      pageBlack.test(color.trim()) ? "color:var(--ink)" : whole,
    );
  });
}

/** Part of the default style sheet for note types with cloze blanks. */
const defaultDarkRule = /\.night_?mode\s+\.cloze\s*\{[^{}]*\}/gi;

/** Whether the author has also chosen colours for the dark theme. */
export const hasDarkStyles = (css: string) => /night_?mode/i.test(css.replace(defaultDarkRule, ""));

/** For each picture, the search may run to the end of the text. Real style sheets have a few. */
const maxPictures = 200;

/** The URL of a picture may contain any character. */
const colorDeclaration =
  /(?<=^|[{;\s])(color|background(?:-color)?|border[a-z-]*)\s*:((?:url\((?:"[^"]*"|'[^']*'|[^)]*)\)|[^;{}])+)/gi;

/** Without the background of another rule, its limits for the text colour do not apply either. */
const inheritedInkLimits = "--card-ink-from:inherit;--card-ink-to:inherit;--card-accent:inherit";

/** Adapts colours that were chosen for a white card, so that they are readable on a dark one. */
export function adaptColorsToDark(declarations: string): string {
  if (declarations.split("url(", maxPictures + 2).length > maxPictures + 1) return declarations;
  return declarations.replace(colorDeclaration, (whole, name: string, value: string, place: number) => {
    if (/^border/i.test(name)) return fitBorder(whole);
    const color = value.replace(/!\s*important/i, "").trim();
    const isMixed = name.toLowerCase() === "background" && /gradient|url\(/i.test(color);
    const { ink, background } = colorsAround(declarations, place);
    // Text that is hidden by its colour stays hidden.
    if (ink && ink === background) return whole;
    const isInk = name.toLowerCase() === "color";
    const hasOwnInk = ink !== undefined && !pageBlack.test(ink);
    if (!isInk && clearsBackground(color))
      return `${whole};${hasOwnInk ? "" : "color:inherit;"}${inheritedInkLimits}`;
    const style = isInk ? inkStyle(color) : backgroundStyle(isMixed ? firstColor(color) : color);
    // The new background sets a text colour. It only replaces the default black.
    if (!isInk && hasOwnInk) delete style.color;
    const important = value.includes("!") ? "!important" : "";
    const fitted = Object.entries(style).map(([key, each]) => `${kebabCase(key)}:${each}${important}`);
    return (isMixed ? [whole, ...fitted.slice(1)] : fitted).join(";");
  });
}

/** Longer than any rule that hides text by its colour. Each colour in the style sheet costs such a search. */
const maxRuleLength = 300;

/** Returns the text colour and background of the rule at this position. */
function colorsAround(text: string, place: number): { ink?: string; background?: string } {
  const before = text.slice(Math.max(place - maxRuleLength, 0), place);
  const after = text.slice(place, place + maxRuleLength);
  const rule = before.slice(before.lastIndexOf("{") + 1) + after.split("}", 1)[0];
  const read = (name: string) => new RegExp(`(?:^|[;\\s])${name}\\s*:([^;!]+)`, "i").exec(rule)?.[1]?.trim();
  return { ink: read("color"), background: read("background(?:-color)?") };
}

const kebabCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
