import { useMemo } from "react";
import { type HtmlNode, isElement, parseHtml, replaceTags, textOf } from "../../../../../core/text/html";
import type { ContentToken } from "../contentTokens";
import { type ContentFlow, joinFlow } from "../joinFlow";
import { convertHtmlNodes } from "./convertHtmlNodes";

interface FlowTextProps {
  flow: ContentFlow;
  /** A word alone is set larger than a paragraph. */
  isSized?: boolean;
}

/** Running text with whatever stands in it. */
export function FlowText({ flow, isSized }: FlowTextProps) {
  const content = useMemo(
    () => convertHtmlNodes(withoutOuterBreaks(parseHtml(flow.html)), flow.slots),
    [flow],
  );
  return (
    <div dir="auto" className="card-text" data-length={isSized ? lengthOf(flow) : undefined}>
      {content}
    </div>
  );
}

const hint = /<a class="hint"[^>]*>[^<]*<\/a>\s*<div class="hint"[\s\S]*?<\/div>/g;

/** Chinese characters are as wide as two letters. Whatever has a form of its own is no word. */
function lengthOf({ html, slots }: ContentFlow): "word" | "sentence" | "text" {
  if (/<(?:li|td|dd|h\d|blockquote)\b/i.test(html) || slots.some(({ kind }) => kind === "occlusion"))
    return "text";
  const slotTexts = slots.map((slot) =>
    slot.kind === "code" ? slot.code : slot.kind === "math" ? slot.latex : "",
  );
  const text = replaceTags(html.replace(hint, ""), "").trim() + slotTexts.join("");
  const width = text.replace(/[\u2e80-\uffef]/g, "xx").length;
  return width <= 28 ? "word" : width <= 90 ? "sentence" : "text";
}

/** Templates separate their parts by line breaks, which are nothing once each part has a place of its own. */
function withoutOuterBreaks(nodes: readonly HtmlNode[]): readonly HtmlNode[] {
  const isShown = (node: HtmlNode) =>
    isElement(node) ? node.tagName !== "br" : textOf([node]).trim() !== "";
  return nodes.slice(Math.max(nodes.findIndex(isShown), 0), nodes.findLastIndex(isShown) + 1);
}

/** The running text of a short piece, such as an option. */
export function TokenText({ tokens }: { tokens: readonly ContentToken[] }) {
  const flows = useMemo(() => joinFlow(tokens).filter((piece) => piece.kind === "flow"), [tokens]);
  return flows.map((flow, index) => <FlowText key={index} flow={flow} />);
}
