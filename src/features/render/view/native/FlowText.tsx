import { useContext, useMemo } from "react";
import { type HtmlNode, isElement, parseHtml, textOf } from "../../../../core/text/html";
import { AnkiTokenStreamParser } from "../../AnkiTokenStreamParser";
import type { ContentToken } from "../../contentTokens";
import { type ContentFlow, joinFlow } from "../../joinFlow";
import { CardStylesContext } from "./CardStyles";
import { convertHtmlNodes } from "./convertHtmlNodes";
import { textLength } from "./textLength";

interface FlowTextProps {
  flow: ContentFlow;
  /** Whether short texts get a larger font. */
  isSized?: boolean;
}

/** Running text with the pictures, sounds and formulas in it. */
export function FlowText({ flow, isSized }: FlowTextProps) {
  const styles = useContext(CardStylesContext);
  const content = useMemo(
    () => convertHtmlNodes(trimNodes(parseHtml(flow.html)), { slots: flow.slots, styles }),
    [flow, styles],
  );
  return (
    <div
      dir="auto"
      className="card-text"
      data-length={isSized ? textLength(flow) : undefined}
      style={styles.text}
    >
      {content}
    </div>
  );
}

/** Removes line breaks at both ends. Templates separate parts by them, but here each part has its own box. */
function trimNodes(nodes: readonly HtmlNode[]): readonly HtmlNode[] {
  const isShown = (node: HtmlNode) =>
    isElement(node) ? node.tagName !== "br" : textOf([node]).trim() !== "";
  return nodes.slice(Math.max(nodes.findIndex(isShown), 0), nodes.findLastIndex(isShown) + 1);
}

/** The text of a short part, such as an option. */
export function TokenText({ tokens }: { tokens: readonly ContentToken[] }) {
  const flows = useMemo(() => joinFlow(tokens).filter((piece) => piece.kind === "flow"), [tokens]);
  return flows.map((flow, index) => <FlowText key={index} flow={flow} />);
}

/** The HTML of a field or of a part of a card, with its sounds, pictures and formulas. */
export function NativeHtmlText({ html }: { html: string }) {
  const tokens = useMemo(() => AnkiTokenStreamParser.parse(html), [html]);
  return <TokenText tokens={tokens} />;
}
