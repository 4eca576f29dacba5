import { type DefaultTreeAdapterTypes, parseFragment, serialize, serializeOuter } from "parse5";

/**
 * HTML as text and as a tree, the same in the page, in a worker and in Node. Parsing costs far more than anything else
 * that happens to a card, so look with `includes` first whether there is anything to find.
 */

export type HtmlNode = DefaultTreeAdapterTypes.ChildNode;
export type HtmlElement = DefaultTreeAdapterTypes.Element;

/** Browsers stop nesting at 512; whoever walks a tree may count on less. */
const deepestNesting = 200;

export function parseHtml(html: string): HtmlNode[] {
  const nodes = parseFragment(html).childNodes;
  // No text nests deeper than it has tags, and the shortest tag has three characters.
  if (html.length > 3 * deepestNesting) cutNesting(nodes);
  return nodes;
}

function cutNesting(nodes: HtmlNode[]) {
  let level = nodes;
  for (let depth = 1; depth < deepestNesting && level.length > 0; depth++) level = level.flatMap(childrenOf);
  for (const node of level) {
    if (!isElement(node) || node.childNodes.length === 0) continue;
    const text = textOf(node.childNodes);
    node.childNodes = [{ nodeName: "#text", value: text, parentNode: node }];
  }
}

export function isElement(node: HtmlNode): node is HtmlElement {
  return "tagName" in node;
}

export function childrenOf(node: HtmlNode): HtmlNode[] {
  return "childNodes" in node ? node.childNodes : [];
}

export function attributeOf(element: HtmlElement, name: string): string | undefined {
  return element.attrs.find((attribute) => attribute.name === name)?.value;
}

export function hasClass(element: HtmlElement, name: string): boolean {
  return attributeOf(element, "class")?.split(/\s+/).includes(name) ?? false;
}

/** Every fitting element at any depth, in document order. */
export function findElements(
  nodes: readonly HtmlNode[],
  fits: (element: HtmlElement) => boolean,
): HtmlElement[] {
  return nodes.flatMap((node) => {
    const inside = findElements(childrenOf(node), fits);
    return isElement(node) && fits(node) ? [node, ...inside] : inside;
  });
}

/** The tree without some of its elements, at any depth. Changes the nodes that it is given. */
export function withoutElements(nodes: HtmlNode[], isDropped: (element: HtmlElement) => boolean): HtmlNode[] {
  const kept = nodes.filter((node) => !isElement(node) || !isDropped(node));
  for (const node of kept) {
    if (isElement(node)) node.childNodes = withoutElements(node.childNodes, isDropped);
  }
  return kept;
}

export function textOf(nodes: readonly HtmlNode[]): string {
  let text = "";
  const waiting = nodes.toReversed();
  for (let node = waiting.pop(); node; node = waiting.pop()) {
    if ("value" in node) text += node.value;
    else for (const child of childrenOf(node).toReversed()) waiting.push(child);
  }
  return text;
}

export function innerHtml(element: HtmlElement): string {
  return serialize(element);
}

export function outerHtml(nodes: readonly HtmlNode[]): string {
  return nodes.map((node) => serializeOuter(node)).join("");
}

const escapes: Record<string, string> = {
  "&": "&amp;",
  "<": "&lt;",
  ">": "&gt;",
  '"': "&quot;",
  "'": "&#39;",
};

export function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (sign) => escapes[sign]!);
}

const commonEntities: Record<string, string> = {
  "&amp;": "&",
  "&lt;": "<",
  "&gt;": ">",
  "&quot;": '"',
  "&#39;": "'",
  "&nbsp;": "\u00a0",
};

export function decodeEntities(text: string): string {
  return text.replace(/&(?:#\w+|\w+);?/g, (entity) => commonEntities[entity] ?? textOf(parseHtml(entity)));
}

/** For HTML that needs no tree: every tag is replaced; entities stay as they are. */
export function replaceTags(html: string, replacement: string): string {
  let text = "";
  let end = 0;
  // By hand, since a pattern looks for the end of every "<" anew and takes minutes for a text full of them.
  for (let start = html.indexOf("<"); start >= 0; start = html.indexOf("<", end)) {
    const close = html.indexOf(">", start);
    if (close < 0) break;
    text += html.slice(end, start) + replacement;
    end = close + 1;
  }
  return text + html.slice(end);
}

/** Where the tag that starts here ends. Attributes may hold ">", and anything else that looks like content. */
export function endOfTag(html: string, start: number): number {
  const sign = /=\s*(["'])|>/g;
  sign.lastIndex = start;
  for (let match = sign.exec(html); match; match = sign.exec(html)) {
    if (!match[1]) return sign.lastIndex;
    const quoteEnd = html.indexOf(match[1], sign.lastIndex);
    if (quoteEnd < 0) break;
    sign.lastIndex = quoteEnd + 1;
  }
  return html.length;
}

/** The HTML without its scripts and style sheets: they are not for people. */
export function withoutScripts(html: string): string {
  let text = "";
  let end = 0;
  const opening = /<(script|style)\b/gi;
  for (let match = opening.exec(html); match; match = opening.exec(html)) {
    text += html.slice(end, match.index);
    const closing = new RegExp(`</${match[1]}[^<>]*>`, "gi");
    closing.lastIndex = match.index;
    end = closing.test(html) ? closing.lastIndex : html.length;
    opening.lastIndex = end;
  }
  return text + html.slice(end);
}

export function hasMedia(html: string): boolean {
  return /<(?:img|audio|video|svg|object)\b/i.test(html);
}

/** Nothing to see: no text outside the tags, and no picture, sound or film. */
export function isBlankHtml(html: string): boolean {
  return !replaceTags(html, "").replaceAll("&nbsp;", " ").trim() && !hasMedia(html);
}
