import { pageBlack } from "../../drawnStyles";
import { firstColor, fitBorder, groundStyle, inkStyle, isNoGround } from "../native/applyInlineStyles";

/** The rule that every note type begins with: black text on a white card. */
const cardRule = /(?<=^|[},\s])\.card\d*\s*\{[^{}]*\}/g;

/** The style sheet of a note type in the app's theme: its usual black on white is no wish of its author. */
export function fitStylesToTheme(css: string, isDark: boolean): string {
  if (isDark && !knowsNight(css))
    return `:root{--card-ink-from:0.74;--card-ink-to:1}${fitColorsToNight(css)}`;
  return css.replace(cardRule, (rule) => {
    const card = rule.replace(
      /\bbackground(?:-color)?\s*:\s*(?:white|#fff(?:fff)?)\b/gi,
      "background:transparent",
    );
    // On a ground of its own, the text keeps its colour as well.
    if (/\bbackground(?:-color|-image)?\s*:(?!\s*transparent)/i.test(card)) return card;
    return card.replace(/(?<![\w-])color\s*:([^;}!]+)/gi, (whole, color: string) =>
      pageBlack.test(color.trim()) ? "color:var(--ink)" : whole,
    );
  });
}

/** Comes with every note type that has blanks. */
const usualNight = /\.night_?mode\s+\.cloze\s*\{[^{}]*\}/gi;

/** Its author chose colours for the dark as well. */
export const knowsNight = (css: string) => /night_?mode/i.test(css.replace(usualNight, ""));

/** For each picture the search may go to the end of the text. An honest style sheet names a few. */
const mostPictures = 200;

/** The address of a picture may hold any sign. */
const colorDeclaration =
  /(?<=^|[{;\s])(color|background(?:-color)?|border[a-z-]*)\s*:((?:url\((?:"[^"]*"|'[^']*'|[^)]*)\)|[^;{}])+)/gi;

/** Without the ground of another rule, its bounds for the ink are gone, too. */
const inkAsAround = "--card-ink-from:inherit;--card-ink-to:inherit;--card-accent:inherit";

/** Declarations whose colours were chosen for a white card, so that they can be read on a dark one. */
export function fitColorsToNight(declarations: string): string {
  if (declarations.split("url(", mostPictures + 2).length > mostPictures + 1) return declarations;
  return declarations.replace(colorDeclaration, (whole, name: string, value: string, place: number) => {
    if (/^border/i.test(name)) return fitBorder(whole);
    const color = value.replace(/!\s*important/i, "").trim();
    const isMixed = name.toLowerCase() === "background" && /gradient|url\(/i.test(color);
    const { ink, ground } = colorsAround(declarations, place);
    // A word that is covered stays so.
    if (ink && ink === ground) return whole;
    const isInk = name.toLowerCase() === "color";
    const hasOwnInk = ink !== undefined && !pageBlack.test(ink);
    if (!isInk && isNoGround(color)) return `${whole};${hasOwnInk ? "" : "color:inherit;"}${inkAsAround}`;
    const style = isInk ? inkStyle(color) : groundStyle(isMixed ? firstColor(color) : color);
    // The ground brings an ink along, in place of the black that most cards are written in.
    if (!isInk && hasOwnInk) delete style.color;
    const important = value.includes("!") ? "!important" : "";
    const fitted = Object.entries(style).map(([key, each]) => `${kebabCase(key)}:${each}${important}`);
    return (isMixed ? [whole, ...fitted.slice(1)] : fitted).join(";");
  });
}

/** No rule that covers a word is longer, and each is looked at for every colour in it. */
const longestRule = 300;

/** The text colour and the background of the rule that stands around this place. */
function colorsAround(text: string, place: number): { ink?: string; ground?: string } {
  const before = text.slice(Math.max(place - longestRule, 0), place);
  const after = text.slice(place, place + longestRule);
  const rule = before.slice(before.lastIndexOf("{") + 1) + after.split("}", 1)[0];
  const read = (name: string) => new RegExp(`(?:^|[;\\s])${name}\\s*:([^;!]+)`, "i").exec(rule)?.[1]?.trim();
  return { ink: read("color"), ground: read("background(?:-color)?") };
}

const kebabCase = (name: string) => name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
