import type { RenderedCardSides } from "./renderCardSides";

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
const placed = /<[a-z][^<>]{0,2000}\sstyle\s*=[^<>]{0,2000}\bposition\s*:\s*(?:absolute|fixed)/i;

/**
 * Whether a card says only in a page of its own what its author meant: where scripts take part, or where its style sheet
 * hides things, lays them over others or adds words. The app's own view would show masks beside their pictures, answers
 * open, and nouns without their articles.
 */
export function needsOwnPage({ formats, css, sides: { questionHtml, answerHtml } }: StyledCard): boolean {
  const html = questionHtml + answerHtml;
  // Image masks are the app's own to draw.
  if (html.includes("data-io-data=")) return false;
  // Dictionaries draw the pitch of a word as a line laid over it.
  if (formats.some((format) => scripted.test(format)) || placed.test(html)) return true;
  // Fractions and powers are elements there, which only a page sets as such.
  if (/<math\b/i.test(html)) return true;
  const selectors = styleSheetsOf(css, html).flatMap(tellingSelectors);
  if (selectors.length === 0) return false;
  const names = namesIn(html);
  return selectors.some((selector) => concerns(selector, html, names));
}

const hiding =
  /(?:^|[;\s])(?:position\s*:\s*(?:absolute|fixed)|display\s*:\s*none\b|visibility\s*:\s*hidden|(?:opacity|font-size)\s*:\s*0(?:\.0*|px)?\s*(?:[;!]|$)|(?:-webkit-)?text-fill-color\s*:\s*transparent|color\s*:\s*transparent|filter\s*:\s*blur)/i;

/** The article of a noun, a label or the number of a step. Signs only decorate. */
const writing = /content\s*:\s*(?:counter|attr|["'][^"']*[\p{L}\d])/iu;
const signCode = /\\[\da-f]{1,6}/gi;

/** Of the rules that hide something or lay it over others, and of those that write words of their own. */
function tellingSelectors(css: string): string[] {
  return css
    .replace(/\/\*.*?\*\//gs, "")
    .split("}")
    .flatMap((rule) => {
      const [body = "", selectors = ""] = rule.split("{").reverse();
      if (body.includes("content") && writing.test(body.replace(signCode, "")))
        return selectors.replace(/::?(?:before|after)/g, "").split(",");
      return hiding.test(body) ? selectors.split(",") : [];
    });
}

/** Set by the app itself, so that every card has them. */
const ownNames = new Set([".card", ".nightMode", ".night_mode"]);

/** Whether a rule means anything on this card. Other programs' buttons and devices do not concern it. */
function concerns(selector: string, html: string, present: ReadonlySet<string>): boolean {
  // Scroll bars, decorations, and what happens only under a pointer.
  if (/::|:(?:before|after|hover|active|focus)/.test(selector)) return false;
  const names = selector.replace(/:not\([^)]*\)/g, "").match(/[.#][\w-]+/g) ?? [];
  const others = names.filter((name) => !ownNames.has(name));
  // The app opens and closes hints in its own way.
  if (others.join() === ".hint") return false;
  if (others.length) return others.every((name) => present.has(name.slice(1)));
  const tag = /([a-z][a-z\d]*)\s*$/i.exec(selector.replace(/[.#:[][^\s>+~]*/g, ""))?.[1]?.toLowerCase();
  return tag !== undefined && !["hr", "br", "body", "html"].includes(tag) && html.includes(`<${tag}`);
}

/** All classes and ids, read once: a style sheet may have thousands of rules. */
function namesIn(html: string): ReadonlySet<string> {
  const values = html.matchAll(/\s(?:class|id)\s*=\s*(?:"([^"<>]*)|'([^'<>]*)|([^\s"'<>]+))/g);
  return new Set(
    Array.from(values, ([, ...names]) => names.find((name) => name !== undefined) ?? "").flatMap((value) =>
      value.split(/\s+/),
    ),
  );
}
