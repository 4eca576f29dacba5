import { attributeOf, decodeEntities, endOfTag, isElement, parseHtml } from "../../core/text/html";
import { withBoundsOfPoints } from "../../core/text/OcclusionShape";
import {
  occlusionShapesFromDivs,
  parseImageOcclusionShapes,
} from "../../core/text/parseImageOcclusionShapes";
import { soundName } from "../../core/text/soundName";
import type { CodeContentToken, FlowToken, ImageContentToken, MathContentToken } from "./contentTokens";
import { latexText } from "./latexText";
import { numberedCode, plainLines } from "./plainLines";
import { formulaStart, readFormula } from "./readFormula";
import { readSpeech } from "./readSpeech";

const anyPiece = new RegExp(
  String.raw`\[(?:sound:|anki:tts|tts)|<(?:img|pre|code)\b|image-occlusion:|${formulaStart}`,
  "i",
);
const pieceStart = String.raw`<!--|<[a-z][^\s/>]*|\[(?:sound:|anki:tts|tts(?=[\s\]]))|${formulaStart}`;

interface ParseOptions {
  /** Stored in speech tokens. False for an answer side; defaults to true. */
  questionSide?: boolean;
}

/** Splits the HTML of a card side or a field into text, sounds, pictures, formulas and code. */
function parse(html: string, { questionSide = true }: ParseOptions = {}): FlowToken[] {
  if (!html.trim()) return [];
  if (!anyPiece.test(html)) return [{ kind: "text", text: html }];
  return html.includes("image-occlusion:")
    ? parseMaskedImage(html, questionSide)
    : cutHtml(html, questionSide);
}

export const AnkiTokenStreamParser = { parse };

/** A match in the HTML. Without a token, it is markup to skip: an ordinary tag, a comment or a script. */
interface Piece {
  readonly end: number;
  readonly token?: FlowToken;
}

/** A token and its position in the HTML. */
interface CutToken {
  readonly start: number;
  readonly end: number;
  readonly token: FlowToken;
}

/** A limit against decks that would freeze the phone. Everything after these tokens is left out. */
const maxTokens = 1000;

function cutHtml(html: string, questionSide: boolean): FlowToken[] {
  const tokens: FlowToken[] = [];
  let textStart = 0;
  const addText = (end: number) => {
    if (end > textStart) tokens.push({ kind: "text", text: html.slice(textStart, end) });
  };
  const found = findTokens(html, questionSide);
  for (const { start, end, token } of found.slice(0, maxTokens)) {
    addText(start);
    const text = token.kind === "math" ? readLatexText(token.source) : undefined;
    if (text === undefined) tokens.push(token);
    else tokens.push(...cutHtml(text, questionSide));
    textStart = end;
  }
  if (found.length <= maxTokens) addText(html.length);
  return trimTokens(tokens);
}

function readLatexText(source: string): string | undefined {
  const [, block] = /^\[latex\](.*)\[\/latex\]$/is.exec(source) ?? [];
  return block === undefined ? undefined : latexText(block);
}

/** Finds everything in the HTML that is not running text. */
export function findTokens(html: string, questionSide = true): CutToken[] {
  const found: CutToken[] = [];
  let unclosedCount = 0;
  const opening = new RegExp(pieceStart, "gi");
  for (let match = opening.exec(html); match; match = opening.exec(html)) {
    const piece = readPiece(html, match, questionSide);
    if (!piece) {
      // Each unclosed tag costs a search to the end of the text. Only an attack has hundreds of them.
      if (match[0] !== "$" && ++unclosedCount > 300) break;
      continue;
    }
    if (piece.token) found.push({ start: match.index, end: piece.end, token: piece.token });
    opening.lastIndex = piece.end;
  }
  return found;
}

/** Removes blank text at both ends. Between two formulas, it is part of the sentence. */
function trimTokens(tokens: FlowToken[]): FlowToken[] {
  const isShown = (token: FlowToken) => token.kind !== "text" || token.text.trim() !== "";
  return tokens.slice(tokens.findIndex(isShown), tokens.findLastIndex(isShown) + 1);
}

function readPiece(
  html: string,
  { 0: opening, index }: RegExpExecArray,
  questionSide: boolean,
): Piece | undefined {
  if (opening.startsWith("<")) return readMarkup(html, index, opening.slice(1).toLowerCase());
  if (opening === "[sound:") return readSound(html, index);
  if (/^\[(?:anki:)?tts/i.test(opening)) return readSpeech(html, index, questionSide);
  const token = readFormula(html, index);
  return token && { end: index + token.source.length, token };
}

const soundTag = new RegExp(String.raw`\[sound:(${soundName})\]`, "iy");

function readSound(html: string, start: number): Piece | undefined {
  soundTag.lastIndex = start;
  const [source = "", name = ""] = soundTag.exec(html) ?? [];
  const fileName = decodeEntities(name).trim();
  if (!fileName) return undefined;
  return { end: start + source.length, token: { kind: "audio", source, fileName, isFromFrontSide: false } };
}

/** Elements whose content is raw text, not HTML. */
const rawTags = new Set(["script", "style", "textarea", "title", "xmp"]);

function readMarkup(html: string, start: number, tagName: string): Piece {
  if (tagName === "!--") return { end: endAfter("-->", html, start) };
  const tagEnd = endOfTag(html, start);
  const tag = html.slice(start, tagEnd);
  if (tagName === "img") return { end: tagEnd, token: readImage(tag) };
  if (rawTags.has(tagName)) return { end: endAfter(`</${tagName}`, html, tagEnd) };
  if (tagName !== "pre" && tagName !== "code") return { end: tagEnd };

  const end = endAfter(`</${tagName}>`, html, tagEnd);
  const source = html.slice(start, end);
  // Code that contains cloze blanks, typed answers or pictures stays in the text.
  const isPlainCode = !/id=["']?typeans|class=["']cloze|<img\b/.test(source);
  const isInline = tagName === "code" && !/<(?:br|div|p)\b/i.test(source);
  return { end, token: isPlainCode ? readCode(source, isInline) : undefined };
}

function endAfter(closing: string, html: string, start: number): number {
  const match = new RegExp(closing, "gi");
  match.lastIndex = start;
  return match.exec(html) ? match.lastIndex : html.length;
}

function readImage(source: string): ImageContentToken | MathContentToken | undefined {
  const [image] = parseHtml(source);
  if (!image || !isElement(image)) return undefined;
  const src = (attributeOf(image, "src") ?? "").trim();
  const isFormula = /latex|math/i.test(attributeOf(image, "class") ?? "");
  if (!src) return undefined;
  return isFormula
    ? { kind: "math", source, imageSrc: src, isInline: false }
    : { kind: "image", source, src };
}

function readCode(source: string, inline: boolean): CodeContentToken {
  const code = plainLines(source);
  if (inline) return { kind: "code", source, code, inline };
  const className = /<code\b[^>]*\bclass=["']?([^"'>]+)/i.exec(source)?.[1];
  return {
    kind: "code",
    source,
    code: code.replace(/^(?:[^\S\n]*\n)+|\s+$/g, ""),
    ...(className === numberedCode ? { isNumbered: true } : { lang: className?.replace("language-", "") }),
    inline,
  };
}

const maskMarkup = /<div[^<>]*data-io-data="[^"]*"[^<>]*><\/div>|\{\{c\d+::image-occlusion:[^{}]+\}\}/gi;

/** Applies the masks to the last picture before them, or else to the first one after them. */
function parseMaskedImage(html: string, questionSide: boolean): FlowToken[] {
  const markers = parseImageOcclusionShapes(html);
  const shapes = (markers.length ? markers : occlusionShapesFromDivs(html)).map(withBoundsOfPoints);
  const imagesBefore = html.slice(0, Math.max(html.search(maskMarkup), 0)).match(/<img\b/gi)?.length ?? 0;
  const tokens = cutHtml(html.replace(maskMarkup, ""), questionSide);
  const masked = tokens.filter((token) => token.kind === "image")[Math.max(imagesBefore - 1, 0)];
  if (!masked || !shapes.length) return tokens;
  return tokens.map((token) => (token === masked ? { ...masked, kind: "occlusion", shapes } : token));
}
