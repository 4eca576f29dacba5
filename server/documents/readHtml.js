import { parse } from "parse5";

const skippedElements = new Set(
  "head script style nav svg template noscript annotation annotation-xml".split(" "),
);
const blockElements = new Set(
  "address article aside blockquote body dd div dl dt figcaption figure footer header hr li main ol p section table tr ul".split(
    " ",
  ),
);

/** The signs between the parts of a formula, in place of its layout: a fraction becomes `a/b`. */
const formulaSigns = { mfrac: "/", msup: "^", msub: "_", munder: "_", msubsup: "_^", munderover: "_^" };

/** Returns the text of an element with its white space, as program code and poems need it. */
function textOf(node) {
  if (skippedElements.has(node.nodeName)) return "";
  if (node.nodeName === "br") return "\n";
  if (node.nodeName in formulaSigns) return formulaText(node);
  return node.value ?? node.childNodes?.map(textOf).join("") ?? "";
}

function formulaText({ nodeName, childNodes }) {
  const parts = childNodes.filter(({ tagName }) => tagName);
  return parts
    .map((part, at) => {
      const sign = formulaSigns[nodeName][at - 1] ?? "";
      return sign + (part.nodeName === "mrow" ? `(${textOf(part)})` : textOf(part));
    })
    .join("");
}

/** Returns the text of a page, block by block, with its headings. Each row of a table stays one line. */
export function readHtml(html) {
  const blocks = [];
  let text = "";
  const endBlock = (level) => {
    blocks.push({ text: text.replace(/[^\S\n]+/g, " ").replace(/ ?\n ?/g, "\n"), level });
    text = "";
  };
  const read = (node, isInCell) => {
    const name = node.nodeName;
    if (skippedElements.has(name)) return;
    if (name === "#text" || name in formulaSigns) {
      text += textOf(node).replace(/\s+/g, " ");
      return;
    }
    if (name === "pre" && !isInCell) {
      endBlock();
      blocks.push({ text: textOf(node) });
      return;
    }
    const isCell = name === "td" || name === "th";
    const level = /^h[1-6]$/.test(name) ? Number(name[1]) : undefined;
    const isBlock = level !== undefined || (blockElements.has(name) && !isInCell);
    if (isBlock) endBlock();
    else if (blockElements.has(name)) text += " ";
    else if (name === "br") text += "\n";
    for (const child of node.childNodes ?? []) read(child, isInCell || isCell);
    if (isCell) text += " | ";
    if (isBlock) endBlock(level);
  };
  read(parse(html), false);
  endBlock();
  return blocks;
}
