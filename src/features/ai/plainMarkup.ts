interface MarkdownNode {
  type: string;
  value?: string;
  children?: MarkdownNode[];
  data?: { hName: string };
}

/** HTML elements for which Markdown has no notation. The others in `opening` only lose their tags. */
const shown = new Set(["sub", "sup", "u", "mark", "b", "strong", "i", "em"]);
const opening = /^<(sub|sup|u|mark|b|strong|i|em|small|span|font)(?:\s[^<>]*)?>$/i;
const lineEnd: MarkdownNode = { type: "break" };

/** A Markdown plugin. Keeps line breaks, also `<br>` in tables, and simple tags. Other HTML becomes text. */
export const plainMarkup = () =>
  function read(node: MarkdownNode) {
    if (!node.children) return;
    const children = node.children.flatMap(withLineEnds);
    node.children = children;
    for (let at = 0; at < children.length; at += 1) {
      const { type, value = "" } = children[at]!;
      const name = type === "html" && opening.exec(value)?.[1]?.toLowerCase();
      const end = name ? children.findIndex(({ value }, place) => place > at && value === `</${name}>`) : -1;
      if (!name || end < 0) continue;
      const inner = children.slice(at + 1, end);
      const hName = shown.has(name) ? name : "span";
      children.splice(at, end - at + 1, { type: "emphasis", data: { hName }, children: inner });
    }
    children.forEach(read);
  };

function withLineEnds(node: MarkdownNode): MarkdownNode[] {
  const { type, value = "" } = node;
  if (type === "html" && /^<br\s*\/?>$/i.test(value)) return [lineEnd];
  if (type !== "text" || !value.includes("\n")) return [node];
  return value
    .split("\n")
    .flatMap((line, index) => [...(index > 0 ? [lineEnd] : []), { type: "text", value: line }]);
}
