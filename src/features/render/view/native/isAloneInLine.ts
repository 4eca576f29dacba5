import { type HtmlElement, type HtmlNode, hasClass, isElement, textOf } from "../../../../core/text/html";

const blockTags = new Set(
  "br hr div p section article main header footer form center li td th blockquote h1 h2 h3 h4 h5 h6".split(
    " ",
  ),
);

/** A line break in the template's source counts, too. Authors use it to separate parts. */
function endsLine(node: HtmlNode, newline: RegExp): boolean {
  if (!isElement(node)) return newline.test(textOf([node]));
  return blockTags.has(node.tagName) || hasClass(node, "hint");
}

const isShown = (node: HtmlNode) =>
  isElement(node) ? !["script", "style"].includes(node.tagName) : textOf([node]).trim() !== "";

/** Whether an element has a line of its own, and is not part of a sentence. */
export function isAloneInLine(element: HtmlElement): boolean {
  const { parentNode } = element;
  if (!parentNode || !(blockTags.has(parentNode.nodeName) || parentNode.nodeName === "#document-fragment"))
    return false;
  const siblings = parentNode.childNodes;
  const index = siblings.indexOf(element);
  const startsHere = (node: HtmlNode) => endsLine(node, /\n\s*$/);
  const endsHere = (node: HtmlNode) => endsLine(node, /^\s*\n/);
  const before = siblings.slice(0, index).findLast((node) => startsHere(node) || isShown(node));
  const after = siblings.slice(index + 1).find((node) => endsHere(node) || isShown(node));
  return (!before || startsHere(before)) && (!after || endsHere(after));
}
