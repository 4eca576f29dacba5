import { type DefaultTreeAdapterTypes, parseFragment, serialize, serializeOuter } from "parse5";

/**
 * HTML functions for the page, workers and Node. Parsing is the slowest step in showing a card, so check with
 * `includes` first whether there is anything to find.
 */

export type HtmlNode = DefaultTreeAdapterTypes.ChildNode;
export type HtmlElement = DefaultTreeAdapterTypes.Element;

/** Deeper elements become text, so that recursion cannot overflow the stack. Browsers allow 512 levels. */
const maxNesting = 200;

export function parseHtml(html: string): HtmlNode[] {
  const nodes = parseFragment(html).childNodes;
  // Each level needs a tag, and the shortest tag has three characters.
  if (html.length > 3 * maxNesting) cutNesting(nodes);
  return nodes;
}

function cutNesting(nodes: HtmlNode[]) {
  let level = nodes;
  for (let depth = 1; depth < maxNesting && level.length > 0; depth++) level = level.flatMap(childrenOf);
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

/** Finds matching elements at any depth, in document order. */
export function findElements(
  nodes: readonly HtmlNode[],
  fits: (element: HtmlElement) => boolean,
): HtmlElement[] {
  return nodes.flatMap((node) => {
    const inside = findElements(childrenOf(node), fits);
    return isElement(node) && fits(node) ? [node, ...inside] : inside;
  });
}

/** Removes elements at any depth. Changes the given nodes. */
export function withoutElements(nodes: HtmlNode[], isDropped: (element: HtmlElement) => boolean): HtmlNode[] {
  const remaining = nodes.filter((node) => !isElement(node) || !isDropped(node));
  for (const node of remaining) {
    if (isElement(node)) node.childNodes = withoutElements(node.childNodes, isDropped);
  }
  return remaining;
}

export function textOf(nodes: readonly HtmlNode[]): string {
  let text = "";
  const stack = nodes.toReversed();
  for (let node = stack.pop(); node; node = stack.pop()) {
    if ("value" in node) text += node.value;
    else for (const child of childrenOf(node).toReversed()) stack.push(child);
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

/** Replaces every tag without parsing the HTML. Entities stay as they are. */
export function replaceTags(html: string, replacement: string): string {
  let text = "";
  let end = 0;
  // A regular expression would search the end of every "<" again, and take minutes for a text full of them.
  for (let start = html.indexOf("<"); start >= 0; start = html.indexOf("<", end)) {
    const close = html.indexOf(">", start);
    if (close < 0) break;
    text += html.slice(end, start) + replacement;
    end = close + 1;
  }
  return text + html.slice(end);
}

/** The position after the tag that starts at `start`. Attributes may contain ">". */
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

/** Removes scripts and style sheets, which contain no readable text. */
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

/** Whether there is nothing to see or hear: no text, picture, sound or video. */
export function isBlankHtml(html: string): boolean {
  return !replaceTags(html, "").replaceAll("&nbsp;", " ").trim() && !hasMedia(html);
}
