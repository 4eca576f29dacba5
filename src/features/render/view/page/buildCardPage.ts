import {
  attributeOf,
  childrenOf,
  escapeHtml,
  findElements,
  type HtmlElement,
  type HtmlNode,
  isElement,
  outerHtml,
  parseHtml,
  textOf,
} from "../../../../core/text/html";
import { cardClasses } from "../../cardNames";
import type { FlowToken } from "../../contentTokens";
import { limitUses } from "../../limitUses";
import type { PlayableToken } from "../media/AutoplayQueue";
import { webFilmOf } from "../media/webFilmOf";
import { isAloneInLine } from "../native/isAloneInLine";
import baseStyles from "./cardPage.css?raw";
import { fitColorsToNight, fitStylesToTheme, knowsNight } from "./fitStylesToTheme";
import { inlineStyleFiles } from "./inlineStyleFiles";
import { takeScripts } from "./takeScripts";

export interface CardPageSource {
  tokens: readonly FlowToken[];
  isAnswerSide: boolean;
  /** Answers are typed outside of the page. */
  hasAnswerBar?: boolean;
  /** The style sheet of the note type. */
  css: string;
  cardOrdinal: number;
  /** Colours of the app's theme, by variable name. */
  colors: Readonly<Record<string, string>>;
  isDark: boolean;
  textScale: number;
  /** Gives a formula as HTML, and nothing for one that cannot be set. */
  renderFormula?: (latex: string, isInline: boolean) => string | undefined;
  /** The style sheet that formulas need. */
  formulaCss?: string;
  /** Finds a file of the media store by what the card calls it. */
  readFile: (reference: string) => Promise<Blob | undefined>;
  /** Whether the scripts of the card may run, told by what stands for them in `CardPage`. */
  mayRun?: (scripts: string) => boolean;
}

export interface CardPage {
  readonly html: string;
  /** What the page asks the media store for, as written in the card. */
  readonly mediaNames: readonly string[];
  /** What its sound buttons play, by their number. */
  readonly playables: readonly PlayableToken[];
  /** Stands for the scripts of the card that run in the page; none when there are none. */
  readonly scripts?: string;
}

/** No network, nothing of the app's: scripts of the deck run, and reach only the card. */
const contentPolicy = (scriptSources: string) =>
  [
    "default-src 'none'",
    "img-src data: blob:",
    "media-src data: blob:",
    "font-src data:",
    "style-src 'unsafe-inline'",
    `script-src ${scriptSources}`,
  ].join("; ");

/** They would load another page or take this one away; the policy stops them too, but leaves an error page behind. */
const emptiedTags = new Set(["base", "embed", "frame", "iframe", "link", "meta", "object"]);

const isAnswerInput = (element: HtmlElement) =>
  element.tagName === "input" && attributeOf(element, "id") === "typeans";

/** Answers are typed below the card, so its boxes only mark the places of words. */
function closeInput(input: HtmlElement) {
  const isBlank = attributeOf(input, "data-blank-index") !== undefined;
  const hint = attributeOf(input, "data-hint") ?? "";
  input.attrs.push(
    { name: !isBlank && isAloneInLine(input) ? "hidden" : "disabled", value: "" },
    { name: "placeholder", value: hint },
    { name: "size", value: String(Math.min(Math.max(hint.length, 4), 20)) },
  );
}

const speakerIcon =
  '<svg viewBox="0 0 24 24" width="20" height="20" fill="currentColor" aria-hidden="true"><path d="M3 9v6h4l5 5V4L7 9zm13.5 3A4.5 4.5 0 0 0 14 8v8a4.5 4.5 0 0 0 2.5-4M14 3.2v2.1a7 7 0 0 1 0 13.4v2.1a9 9 0 0 0 0-17.6"/></svg>';

/** One side of a card as a whole document for the sandboxed frame. */
export async function buildCardPage(source: CardPageSource): Promise<CardPage> {
  const playables: PlayableToken[] = [];
  const markupOf = (token: FlowToken): string => {
    switch (token.kind) {
      case "text":
        return token.text;
      case "audio":
      case "tts": {
        const number = playables.push(token) - 1;
        const name = escapeHtml(token.kind === "audio" ? token.fileName : token.text);
        return `<button type="button" class="card-play" data-play="${number}" aria-label="${name}">${speakerIcon}</button>`;
      }
      case "math":
        return token.latex
          ? (source.renderFormula?.(token.latex, token.isInline) ?? token.source)
          : token.source;
      default:
        return token.source;
    }
  };
  const markup = source.tokens.map(markupOf).join("");
  const [content, css] = await Promise.all(
    [markup, source.css].map((text) => inlineStyleFiles(text, source.readFile)),
  );

  const nodes = parseHtml(content!);
  limitUses(nodes);
  const elements = [...elementsIn(nodes)];
  for (const element of elements.filter(({ tagName }) => emptiedTags.has(tagName))) {
    const film = webFilmOf(element);
    element.attrs = film ? [{ name: "href", value: film.href }] : [];
    element.childNodes = film
      ? [{ nodeName: "#text", value: `▶ ${film.hostname}`, parentNode: element }]
      : [];
    if (film) element.nodeName = element.tagName = "a";
  }
  if (source.hasAnswerBar) {
    findElements(nodes, isAnswerInput).forEach(closeInput);
  }
  const isDayOnly = source.isDark && !knowsNight(source.css);
  for (const element of elements) {
    if (element.tagName === "style") {
      const value = fitStylesToTheme(textOf(element.childNodes), source.isDark);
      element.childNodes = [{ nodeName: "#text", value, parentNode: element }];
    }
    if (isDayOnly) fitElementToNight(element);
  }
  const scripts = await takeScripts(elements, source);
  const mediaNames = new Set<string>();
  for (const element of elements) {
    const attribute = element.attrs.find(({ name }) => name === "src");
    if (!attribute || /^\s*(data|blob):/i.test(attribute.value)) continue;
    // The address stays out of the page: what it may show is handed in.
    attribute.name = "data-media";
    mediaNames.add(attribute.value);
  }

  const side = source.isAnswerSide ? "answer" : "question";
  const classes = [...cardClasses(source.cardOrdinal), `card-${side}`];
  if (source.isDark) classes.push("nightMode", "night_mode");
  if (isDayOnly) classes.push("on-paper");
  const colors = Object.entries(source.colors).map(([name, value]) => `${name}:${value}`);
  const html = `<!doctype html>
<html class="mobile" data-text-scale="${source.textScale}">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${contentPolicy(scripts.sources)}">
<style>:root{color-scheme:${source.isDark ? "dark" : "light"};${colors.join(";")}}body{zoom:${source.textScale}}
${baseStyles}${source.formulaCss ?? ""}</style>
<style>${fitStylesToTheme(css!, source.isDark).replace(/<\/(?=style)/gi, "<\\/")}</style>
${scripts.markup}
</head>
<body class="${classes.join(" ")}">
<div id="side-${side}" class="card-side"><div id="qa">${outerHtml(nodes)}</div></div>
</body>
</html>`;
  return { html, mediaNames: [...mediaNames], playables, scripts: scripts.key };
}

/** Old editors write colours as attributes of their own. */
function fitElementToNight(element: HtmlElement) {
  const isFont = element.tagName === "font";
  const declarations = element.attrs.flatMap(({ name, value }) => {
    if (name === "bgcolor") return `background-color:${value}`;
    if (name === "color" && isFont) return `color:${value}`;
    return name === "style" ? value : [];
  });
  if (declarations.length === 0) return;
  element.attrs = element.attrs.filter(
    ({ name }) => !(name === "style" || name === "bgcolor" || (name === "color" && isFont)),
  );
  element.attrs.push({ name: "style", value: fitColorsToNight(declarations.join(";")) });
}

/** Every element, also those in templates, which scripts and shadow roots bring to life. */
function* elementsIn(nodes: readonly HtmlNode[]): Generator<HtmlElement> {
  for (const node of nodes) {
    if (!isElement(node)) continue;
    yield node;
    yield* elementsIn("content" in node ? (node.content as HtmlElement).childNodes : childrenOf(node));
  }
}
