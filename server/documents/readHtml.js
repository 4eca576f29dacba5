import { parse } from "parse5";

const skipped = new Set("head script style nav svg template noscript annotation annotation-xml".split(" "));
const blocks = new Set(
  "address article aside blockquote body dd div dl dt figcaption figure footer header hr li main ol p section table tr ul".split(
    " ",
  ),
);

/** Operators that replace the layout of a formula: a fraction becomes `a/b`. */
const signs = { mfrac: "/", msup: "^", msub: "_", munder: "_", msubsup: "_^", munderover: "_^" };

/** Keeps white space, for program code and poems. */
const textOf = (node) =>
  node.nodeName === "br" ? "\n" : (node.value ?? node.childNodes?.map(textOf).join("") ?? "");

/** Yields the text of a page, block by block, with its headings. Each row of a table stays one line. */
export function* readHtml(html) {
  let text = "";
  const take = (level) => {
    const block = { text: text.replace(/[^\S\n]+/g, " ").replace(/ ?\n ?/g, "\n"), level };
    text = "";
    return block;
  };
  function* read(node, isInCell) {
    if (node.nodeName === "#text") text += node.value.replace(/\s+/g, " ");
    if (skipped.has(node.nodeName)) return;
    if (node.nodeName === "pre" && !isInCell) {
      yield take();
      yield { text: textOf(node) };
      return;
    }
    const [, level] = /^h([1-6])$/.exec(node.nodeName) ?? [];
    const isPart = blocks.has(node.nodeName);
    const isBlock = level !== undefined || (isPart && !isInCell);
    if (isBlock) yield take();
    else if (isPart) text += " ";
    if (node.nodeName === "br") text += "\n";
    const isCell = node.nodeName === "td" || node.nodeName === "th";
    const joints = signs[node.nodeName];
    let parts = 0;
    for (const child of node.childNodes ?? []) {
      if (joints && child.tagName && parts++ > 0) text += joints[parts - 2];
      const isGroup = joints && child.nodeName === "mrow";
      if (isGroup) text += "(";
      yield* read(child, isInCell || isCell);
      if (isGroup) text += ")";
    }
    if (isCell) text += " | ";
    if (isBlock) yield take(level && Number(level));
  }
  yield* read(parse(html));
  yield take();
}
