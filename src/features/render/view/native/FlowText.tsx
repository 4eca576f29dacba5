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
  /** The fewer the words, the larger they are set. */
  isSized?: boolean;
}

/** Running text with whatever stands in it. */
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

/** Templates separate their parts by line breaks, which are nothing once each part has a place of its own. */
function trimNodes(nodes: readonly HtmlNode[]): readonly HtmlNode[] {
  const isShown = (node: HtmlNode) =>
    isElement(node) ? node.tagName !== "br" : textOf([node]).trim() !== "";
  return nodes.slice(Math.max(nodes.findIndex(isShown), 0), nodes.findLastIndex(isShown) + 1);
}

/** The running text of a short piece, such as an option. */
export function TokenText({ tokens }: { tokens: readonly ContentToken[] }) {
  const flows = useMemo(() => joinFlow(tokens).filter((piece) => piece.kind === "flow"), [tokens]);
  return flows.map((flow, index) => <FlowText key={index} flow={flow} />);
}

/** The HTML of a field or of a piece of a card, with its sounds, pictures and formulas. */
export function NativeHtmlText({ html }: { html: string }) {
  const tokens = useMemo(() => AnkiTokenStreamParser.parse(html), [html]);
  return <TokenText tokens={tokens} />;
}
