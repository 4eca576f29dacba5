import { parse } from "parse5";

const silent = new Set(["head", "script", "style", "nav", "svg", "math", "template", "noscript"]);
const blocks = new Set(
  "address article aside blockquote body dd div dl dt figcaption figure footer header hr li main ol p pre section table tr ul".split(
    " ",
  ),
);

/** The texts of a page, with its headings. Lines of a table stay lines. */
export function* readHtml(html) {
  let text = "";
  const take = (level) => {
    const block = { text: text.replace(/[^\S\n]+/g, " ").replace(/ ?\n ?/g, "\n"), level };
    text = "";
    return block;
  };
  function* read(node) {
    if (node.nodeName === "#text") text += node.value.replace(/\s+/g, " ");
    if (silent.has(node.nodeName)) return;
    const [, level] = /^h([1-6])$/.exec(node.nodeName) ?? [];
    const isBlock = level !== undefined || blocks.has(node.nodeName);
    if (isBlock) yield take();
    if (node.nodeName === "br") text += "\n";
    for (const child of node.childNodes ?? []) yield* read(child);
    if (node.nodeName === "td" || node.nodeName === "th") text += " | ";
    if (isBlock) yield take(level && Number(level));
  }
  yield* read(parse(html));
  yield take();
}
