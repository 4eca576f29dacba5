/*
 * Looks past blank text to the nearest sibling on each side, and asks whether both are line ends
 * or absent. After a br and before a p the answer is yes; in "I [box] home" it is no.
 */
import { type HtmlElement, type HtmlNode, hasClass, isElement, textOf } from "../../../../../core/text/html";

const blockTags = new Set("br hr div p section center li td th blockquote h1 h2 h3 h4 h5 h6".split(" "));

const isLineEnd = (node: HtmlNode) =>
  blockTags.has(node.nodeName) || (isElement(node) && hasClass(node, "hint"));
const isShown = (node: HtmlNode) => isElement(node) || textOf([node]).trim() !== "";

/** Whether an element has a line to itself, and marks no place within a sentence. */
export function isAloneInLine(element: HtmlElement): boolean {
  const { parentNode } = element;
  // Inside an inline parent, such as bold text, the siblings do not tell where the line ends.
  if (!parentNode || !(blockTags.has(parentNode.nodeName) || parentNode.nodeName === "#document-fragment"))
    return false;
  const siblings = parentNode.childNodes;
  const index = siblings.indexOf(element);
  const neighbours = [
    siblings.slice(0, index).findLast((node) => isLineEnd(node) || isShown(node)),
    siblings.slice(index + 1).find((node) => isLineEnd(node) || isShown(node)),
  ];
  return neighbours.every((node) => !node || isLineEnd(node));
}
