import type { Mark, Node } from "prosemirror-model";
import { scanClozeMarkers } from "../../../core/text/cloze";
import { decodeEntities, endOfTag } from "../../../core/text/html";
import { splitFieldText } from "../../render/splitFieldText";
import { fieldSchema, type WrapName } from "./fieldSchema";
import { encodeInBlank, encodeText, isInBlank, writeField } from "./writeField";

interface ReadOptions {
  /** Whether `{{c1::…}}` is a blank. If not, it is plain text. */
  readonly hasBlanks?: boolean;
}

/** Parses a stored text to a document. `writeField` returns exactly the same text. */
export function readField(text: string, { hasBlanks = false }: ReadOptions = {}): Node {
  const tokens = findTokens(text, hasBlanks);
  const doc = isTooDeep(tokens) ? undefined : buildDoc(pairTokens(tokens));
  // If the markup is too broken for that, each tag becomes a piece that cannot be edited.
  return doc && writeField(doc) === text ? doc : buildDoc(findTokens(text, false).map(asPiece));
}

/** Limits the time that hostile markup can take: each piece of text carries all marks around it. */
const maxNesting = 300;

function isTooDeep(tokens: readonly Token[]): boolean {
  let depth = 0;
  return tokens.some(({ kind }) => {
    if (kind === "open") depth += 1;
    if (kind === "close") depth -= 1;
    return depth > maxNesting;
  });
}

/** A part of the stored text. `isUsual`: the editor would write its text in the same way. */
type Token = { readonly source: string; readonly at: number } & (
  | { readonly kind: "text"; readonly text: string; readonly isUsual: boolean }
  | { readonly kind: "space" | "break" | "piece" | "unseen" }
  | { readonly kind: "open"; readonly name: string; isBlock: boolean; end?: Token }
  | { readonly kind: "close"; readonly name: string; start?: OpenToken }
);
type OpenToken = Token & { kind: "open" };

const asPiece = (token: Token): Token =>
  token.kind === "open" || token.kind === "close"
    ? { kind: "unseen", source: token.source, at: token.at }
    : token;

const blockTags = new Set(
  "address article aside blockquote center dd details div dl dt fieldset figcaption figure footer form h1 h2 h3 h4 h5 h6 header li main nav ol p section summary table tbody td tfoot th thead tr ul".split(
    " ",
  ),
);
/** Kept as one piece, because their content is not normal text. */
const wholeTags =
  /^(?:pre|script|style|svg|video|audio|iframe|object|textarea|select|button|math|canvas|colgroup|template|title|xmp)$/;
const voidTags = /^(?:hr|input|wbr|col|embed|source|track|area|base|link|meta|param)$/;
const unseenTags =
  /^(?:script|style|colgroup|template|title|wbr|col|source|track|area|base|link|meta|param)$/;

function findTokens(text: string, hasBlanks: boolean): Token[] {
  const tokens: Token[] = [];
  const signs = hasBlanks ? findBlankSigns(text) : [];
  let at = 0;
  for (const { kind, source } of splitFieldText(text)) {
    const end = at + source.length;
    if (kind === "text") {
      for (const sign of signs.filter((sign) => sign.at >= at && sign.at < end)) {
        cutText(text, at, sign.at, tokens);
        tokens.push(sign);
        at = sign.at + sign.source.length;
      }
      cutText(text, at, end, tokens);
    } else tokens.push({ kind: "piece", source, at });
    at = end;
  }
  return tokens;
}

/** Returns the start and the end of each blank, in the order of the text. */
function findBlankSigns(text: string, offset = 0): Token[] {
  return scanClozeMarkers(text).flatMap(({ start, end, content }): Token[] => {
    const contentStart = text.indexOf("::", start) + 2;
    const contentEnd = contentStart + content.length;
    const name = `blank ${offset + start}`;
    return [
      {
        kind: "open",
        name,
        isBlock: false,
        source: text.slice(start, contentStart),
        at: offset + start,
      },
      ...findBlankSigns(content, offset + contentStart),
      { kind: "close", name, source: text.slice(contentEnd, end), at: offset + contentEnd },
    ];
  });
}

function cutText(html: string, start: number, end: number, tokens: Token[]) {
  const add = (token: Token) => {
    tokens.push(token);
    at = token.at + token.source.length;
  };
  let at = start;
  const sign = /<!--|<(\/?)([a-z][^\s/>]*)|&(?:#\w+|\w+);?|[<\u00a0]|[ \t\r\n\f]+/gi;
  sign.lastIndex = start;
  for (let match = sign.exec(html); match && match.index < end; match = sign.exec(html)) {
    if (match.index > at) add(plainText(html, at, match.index));
    const [found, slash, tag = ""] = match;
    const name = tag.toLowerCase();
    const upTo = (stop: number) => html.slice(at, Math.min(stop, end));
    if (found === "<!--") {
      const stop = html.indexOf("-->", at);
      add({ kind: "unseen", source: upTo(stop < 0 ? end : stop + 3), at });
    } else if (/^\s/.test(found)) add({ kind: "space", source: upTo(at + found.length), at });
    else if (!name) add(namedText(html, at, found));
    else if (name === "br") add({ kind: "break", source: upTo(endOfTag(html, at)), at });
    else if (slash) add({ kind: "close", name, source: upTo(endOfTag(html, at)), at });
    else if (voidTags.test(name) || wholeTags.test(name)) {
      const tagEnd = endOfTag(html, at);
      const closing = voidTags.test(name) ? -1 : html.toLowerCase().indexOf(`</${name}`, tagEnd);
      const source = upTo(closing < 0 ? tagEnd : endOfTag(html, closing));
      add({ kind: unseenTags.test(name) ? "unseen" : "piece", source, at });
    } else {
      const source = upTo(endOfTag(html, at));
      add({ kind: "open", name, isBlock: blockTags.has(name), source, at });
    }
    sign.lastIndex = at;
  }
  if (at < end) add(plainText(html, at, end));
}

const plainText = (html: string, at: number, end: number): Token => {
  const source = html.slice(at, end);
  return { kind: "text", source, text: source, isUsual: true, at };
};

const asText = ({ source, at }: Token): Token => ({ kind: "text", source, text: source, isUsual: true, at });

/** Reads an entity such as `&eacute;`, or a character that should be written as one. */
function namedText(html: string, at: number, found: string): Token {
  const named = decodeEntities(found);
  // In "R&D", the "&" starts no entity.
  const isName = named !== found;
  const source = isName ? found : found.slice(0, 1);
  const text = isName ? named : source;
  const next = /[#\w]/.exec(html.charAt(at + source.length))?.[0] ?? "";
  return { kind: "text", source, text, isUsual: encodeText(text + next) === source + next, at };
}

/**
 * Finds the closing tag of each element. Inline elements may overlap. An inline element with blocks inside
 * becomes a block, and the end of a block closes all elements that are still open in it.
 */
function pairTokens(found: readonly Token[]): Token[] {
  const tokens = found.map((token) => ({ ...token }));
  const open: OpenToken[] = [];
  for (const token of tokens) {
    if (token.kind === "open") {
      if (token.isBlock) for (const outer of open) outer.isBlock = true;
      open.push(token);
    } else if (token.kind === "close") {
      const index = open.findLastIndex(({ name }) => name === token.name);
      const start = open[index];
      if (!start) continue;
      token.start = start;
      start.end = token;
      open.splice(index, start.isBlock ? open.length : 1);
    }
  }
  return tokens.flatMap((token, index): Token | [] => {
    if (token.kind === "open" && !token.isBlock) {
      if (!token.end) return isBlankSign(token) ? asText(token) : token;
      // An empty element would be lost, because marks need text.
      const isEmpty = token.end === tokens[index + 1];
      return isEmpty ? { kind: "unseen", source: token.source + token.end.source, at: token.at } : token;
    }
    if (token.kind !== "close") return token;
    if (!token.start) return isBlankSign(token) ? asText(token) : asPiece(token);
    return token.start === tokens[index - 1] && !token.start.isBlock ? [] : token;
  });
}

const isBlankSign = ({ name }: { name: string }) => name.startsWith("blank ");

/** The content of a block or of the whole field while it is being built. */
interface Container {
  readonly start?: OpenToken;
  open: string;
  readonly items: Node[];
  /** The tokens of the current line. */
  line: { token: Token; marks: readonly Mark[] }[];
}

function buildDoc(tokens: readonly Token[]): Node {
  const containers: Container[] = [{ open: "", items: [], line: [] }];
  let wraps: { start: Token; depth: number; mark: Mark }[] = [];
  const current = () => containers.at(-1)!;

  const endBlock = (close: string) => {
    endLine(current());
    const { items, open } = containers.pop()!;
    wraps = wraps.filter(({ depth }) => depth <= containers.length);
    current().items.push(
      fieldSchema.node("block", { open, close }, items.length > 0 ? items : [emptyLine()]),
    );
  };

  for (const token of tokens) {
    if (token.kind === "open" && token.isBlock) {
      const before = endLine(current(), { beforeBlock: true });
      containers.push({ start: token, open: before + token.source, items: [], line: [] });
    } else if (token.kind === "open") {
      wraps.push({ start: token, depth: containers.length, mark: markFor(token) });
    } else if (token.kind === "close" && token.start?.isBlock) {
      while (current().start !== token.start) endBlock("");
      endBlock(token.source);
    } else if (token.kind === "close") {
      wraps = wraps.filter(({ start }) => start !== token.start);
    } else current().line.push({ token, marks: wraps.map(({ mark }) => mark) });
  }
  while (containers.length > 1) endBlock("");
  endLine(current());
  const { items } = current();
  return fieldSchema.node("doc", null, items.length > 0 ? items : [emptyLine()]);
}

const emptyLine = () => fieldSchema.node("line");

function markFor(token: OpenToken): Mark {
  const { name, source, at, end } = token;
  const attrs = { open: source, close: end?.source ?? "", from: at, to: end?.at ?? Number.MAX_SAFE_INTEGER };
  return fieldSchema.mark(isBlankSign(token) ? "blank" : (wrapNames[name] ?? "styled"), attrs);
}

const wrapNames: Record<string, WrapName> = {
  b: "bold",
  strong: "bold",
  i: "italic",
  em: "italic",
  u: "underline",
};

/**
 * Ends the current line. Invisible tokens between two blocks are added to the markup of the block before, or
 * else of the next one, for which they are returned.
 */
function endLine(container: Container, { beforeBlock = false } = {}): string {
  const { items, line } = container;
  container.line = [];
  const isHidden = ({ token, marks }: (typeof line)[0]) =>
    marks.length === 0 && (token.kind === "space" || token.kind === "unseen");
  const start = line.findIndex((part) => !isHidden(part));
  const hidden = line.slice(0, start < 0 ? line.length : start);
  const source = hidden.map(({ token }) => token.source).join("");
  const last = items.at(-1);
  if (start < 0 && !last && beforeBlock) return source;
  if (last) {
    const attrs = { ...last.attrs, close: last.attrs.close + source };
    items[items.length - 1] = last.type.create(attrs, last.content);
  } else if (container.start) container.open += source;
  const shown = last || container.start ? line.slice(hidden.length) : line;
  if (shown.length > 0) items.push(fieldSchema.node("line", null, inlineNodes(shown)));
  return "";
}

function inlineNodes(line: Container["line"]): Node[] {
  const nodes: Node[] = [];
  for (const { token, marks } of line) {
    const last = nodes.at(-1);
    const { kind, source } = token;
    // After a line break, browsers do not show spaces.
    if (kind === "space" && last?.type.name === "break" && isSameSet(last.marks, marks)) {
      nodes[nodes.length - 1] = last.type.create(
        { source: last.attrs.source + source },
        undefined,
        last.marks,
      );
    } else if (kind === "space") nodes.push(textNode(" ", { source, isUsual: source === " ", marks }));
    else if (kind === "text") {
      const isUsual = token.isUsual && !(isInBlank(marks) && encodeInBlank(source) !== source);
      nodes.push(textNode(token.text, { source, isUsual, marks }));
    } else if (kind === "break") nodes.push(fieldSchema.node("break", { source }, undefined, marks));
    else nodes.push(fieldSchema.node("piece", { source }, undefined, marks));
  }
  return nodes;
}

const isSameSet = (one: readonly Mark[], other: readonly Mark[]) =>
  one.length === other.length && one.every((mark, index) => mark.eq(other[index]!));

interface WrittenText {
  source: string;
  isUsual: boolean;
  marks: readonly Mark[];
}

const textNode = (text: string, { source, isUsual, marks }: WrittenText) =>
  fieldSchema.text(text, isUsual ? marks : [...marks, fieldSchema.mark("written", { source, text })]);
