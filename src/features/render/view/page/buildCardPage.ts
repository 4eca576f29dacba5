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
import { ownServerFile } from "../media/mediaReference";
import { webEmbedOf } from "../media/webEmbedOf";
import { isAloneInLine } from "../native/isAloneInLine";
import baseStyles from "./cardPage.css?raw";
import { adaptColorsToDark, fitStylesToTheme, hasDarkStyles } from "./fitStylesToTheme";
import { inlineStyleFiles } from "./inlineStyleFiles";
import { prepareScripts } from "./prepareScripts";

export interface CardPageSource {
  tokens: readonly FlowToken[];
  isAnswerSide: boolean;
  /** Whether answers are typed outside the page. */
  hasAnswerBar?: boolean;
  /** The style sheet of the note type. */
  css: string;
  cardOrdinal: number;
  /** The colours of the app's theme, by variable name. */
  colors: Readonly<Record<string, string>>;
  isDark: boolean;
  textScale: number;
  /** Returns a formula as HTML, or `undefined` if it is invalid. */
  renderFormula?: (latex: string, isInline: boolean) => string | undefined;
  /** The style sheet for formulas. */
  formulaCss?: string;
  /** Reads a file of the media store by the reference in the card. */
  readFile: (reference: string) => Promise<Blob | undefined>;
  /** Whether the card's scripts may run. The parameter is the same as `scripts` in `CardPage`. */
  mayRun?: (scripts: string) => boolean;
}

export interface CardPage {
  readonly html: string;
  /** The files that the page needs from the media store, as written in the card. */
  readonly mediaNames: readonly string[];
  /** What the sound buttons play, by button number. */
  readonly playables: readonly PlayableToken[];
  /** Identifies the card's scripts. `undefined` if none of them run. */
  readonly scripts?: string;
}

/** Content-Security-Policy of the sandboxed page. The deck's scripts cannot reach the network or the app. */
const contentPolicy = (scriptSources: string) =>
  [
    "default-src 'none'",
    "img-src data: blob:",
    "media-src data: blob:",
    "font-src data:",
    "style-src 'unsafe-inline'",
    `script-src ${scriptSources}`,
  ].join("; ");

/** Elements that load another page or navigate away. The policy blocks them, but leaves an error page. */
const emptiedTags = new Set(["base", "embed", "frame", "iframe", "link", "meta", "object"]);

const maxServerWaitMs = 1000;

const isAnswerInput = (element: HtmlElement) =>
  element.tagName === "input" && attributeOf(element, "id") === "typeans";

/** Disables an input field. Answers are typed below the card, so its fields only mark the blanks. */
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

/** Builds the HTML document of one card side, for the sandboxed frame. */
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
    [markup, source.css].map((text) => inlineStyleFiles(text, (name) => readStyleFile(name, source))),
  );

  const nodes = parseHtml(content!);
  limitUses(nodes);
  const elements = [...elementsIn(nodes)];
  for (const element of elements.filter(({ tagName }) => emptiedTags.has(tagName))) {
    const embed = webEmbedOf(element);
    element.attrs = embed ? [{ name: "href", value: embed.href }] : [];
    element.childNodes = embed
      ? [{ nodeName: "#text", value: `▶ ${embed.hostname}`, parentNode: element }]
      : [];
    if (embed) element.nodeName = element.tagName = "a";
  }
  if (source.hasAnswerBar) {
    findElements(nodes, isAnswerInput).forEach(closeInput);
  }
  const isLightOnly = source.isDark && !hasDarkStyles(source.css);
  for (const element of elements) {
    if (element.tagName === "style") {
      const value = fitStylesToTheme(textOf(element.childNodes), source.isDark);
      element.childNodes = [{ nodeName: "#text", value, parentNode: element }];
    }
    if (isLightOnly) adaptElementToDark(element);
  }
  const scripts = await prepareScripts(elements, source);
  const mediaNames = new Set<string>();
  for (const element of elements) {
    const attribute = element.attrs.find(({ name }) => name === "src");
    if (!attribute || /^\s*(data|blob):/i.test(attribute.value)) continue;
    // The page contains no URLs: it gets its files in messages from the app.
    attribute.name = "data-media";
    mediaNames.add(attribute.value);
  }

  const side = source.isAnswerSide ? "answer" : "question";
  const classes = [...cardClasses(source.cardOrdinal), `card-${side}`];
  if (source.isDark) classes.push("nightMode", "night_mode");
  if (isLightOnly) classes.push("on-paper");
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

/**
 * Previewed cards get their fonts and backgrounds from the server. If one is late, the card appears without it,
 * instead of staying empty, and the browser's cache has it for the next cards.
 */
function readStyleFile(name: string, { readFile }: CardPageSource): Promise<Blob | undefined> {
  const file = readFile(name);
  if (!ownServerFile(name)) return file;
  return Promise.race([file, new Promise<undefined>((resolve) => setTimeout(resolve, maxServerWaitMs))]);
}

/** Also reads colours from attributes, which old editors wrote. */
function adaptElementToDark(element: HtmlElement) {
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
  element.attrs.push({ name: "style", value: adaptColorsToDark(declarations.join(";")) });
}

/** All elements, including those in templates, which scripts and shadow roots can activate. */
function* elementsIn(nodes: readonly HtmlNode[]): Generator<HtmlElement> {
  for (const node of nodes) {
    if (!isElement(node)) continue;
    yield node;
    yield* elementsIn("content" in node ? (node.content as HtmlElement).childNodes : childrenOf(node));
  }
}
