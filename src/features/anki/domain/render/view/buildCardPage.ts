import {
  attributeOf,
  escapeHtml,
  findElements,
  type HtmlElement,
  outerHtml,
  parseHtml,
} from "../../../../../core/text/html";
import type { FlowToken } from "../contentTokens";
import type { PlayableToken } from "./AutoplayQueue";
import baseStyles from "./cardPage.css?raw";
import pageScript from "./cardPage.js?raw";
import { isAloneInLine } from "./isAloneInLine";

export interface CardPageSource {
  tokens: readonly FlowToken[];
  isAnswerSide: boolean;
  /** Answers are typed outside of the page. */
  hasAnswerBar?: boolean;
  /** The style sheet of the note type. */
  css: string;
  /** Colours of the app's theme, by variable name. */
  colors: Readonly<Record<string, string>>;
  isDark: boolean;
  textScale: number;
  /** Gives a formula as HTML, and nothing for one that cannot be set. */
  renderFormula?: (latex: string, isInline: boolean) => string | undefined;
}

export interface CardPage {
  readonly html: string;
  /** What the page asks the media store for, as written in the card. */
  readonly mediaNames: readonly string[];
  /** What its sound buttons play, by their number. */
  readonly playables: readonly PlayableToken[];
}

/** No network, nothing of the app's: scripts of the deck run, and reach only the card. */
const contentPolicy = [
  "default-src 'none'",
  "img-src data: blob:",
  "media-src data: blob:",
  "font-src data:",
  "style-src 'unsafe-inline'",
  "script-src 'unsafe-inline'",
].join("; ");

/** They would load another page or take this one away; the policy stops them too, but leaves an error page behind. */
const emptiedTags = new Set(["base", "embed", "frame", "iframe", "link", "meta", "object"]);

const isAnswerInput = (element: HtmlElement) =>
  element.tagName === "input" && attributeOf(element, "id") === "typeans";

/** Answers are typed below the card, so its boxes only mark the places of words. */
function closeInput(input: HtmlElement) {
  const isBlank = attributeOf(input, "data-blank-index") !== undefined;
  input.attrs.push({ name: !isBlank && isAloneInLine(input) ? "hidden" : "disabled", value: "" });
}

const speakerIcon =
  '<svg viewBox="0 0 24 24" width="20" height="20" fill="currentColor" aria-hidden="true"><path d="M3 9v6h4l5 5V4L7 9zm13.5 3A4.5 4.5 0 0 0 14 8v8a4.5 4.5 0 0 0 2.5-4M14 3.2v2.1a7 7 0 0 1 0 13.4v2.1a9 9 0 0 0 0-17.6"/></svg>';

/** One side of a card as a whole document for the sandboxed frame. */
export function buildCardPage(source: CardPageSource): CardPage {
  const mediaNames = new Set<string>();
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

  const nodes = parseHtml(source.tokens.map(markupOf).join(""));
  for (const element of findElements(nodes, ({ tagName }) => emptiedTags.has(tagName))) {
    element.attrs = [];
    element.childNodes = [];
  }
  if (source.hasAnswerBar) {
    findElements(nodes, isAnswerInput).forEach(closeInput);
  }
  for (const element of findElements(nodes, (each) => attributeOf(each, "src") !== undefined)) {
    const attribute = element.attrs.find(({ name }) => name === "src")!;
    if (/^\s*(data|blob):/i.test(attribute.value)) continue;
    // The address stays out of the page: what it may show is handed in.
    attribute.name = "data-media";
    mediaNames.add(attribute.value);
  }

  const side = source.isAnswerSide ? "answer" : "question";
  const colors = Object.entries(source.colors).map(([name, value]) => `${name}:${value}`);
  const html = `<!doctype html>
<html data-text-scale="${source.textScale}">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="${contentPolicy}">
<style>:root{color-scheme:${source.isDark ? "dark" : "light"};${colors.join(";")}}body{zoom:${source.textScale}}
${baseStyles}</style>
<style>${source.css.replace(/<\/(?=style)/gi, "<\\/")}</style>
<script>${pageScript}</script>
</head>
<body class="card card-${side}${source.isDark ? " nightMode night_mode" : ""}">
<div id="side-${side}" class="card-side">${outerHtml(nodes)}</div>
</body>
</html>`;
  return { html, mediaNames: [...mediaNames], playables };
}
