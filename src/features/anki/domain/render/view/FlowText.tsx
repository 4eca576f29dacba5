import { useMemo } from "react";
import {
  attributeOf,
  type HtmlNode,
  isElement,
  parseHtml,
  replaceTags,
  textOf,
} from "../../../../../core/text/html";
import type { ContentToken } from "../contentTokens";
import { type ContentFlow, joinFlow } from "../joinFlow";
import { useCardSide } from "./CardSideContext";
import { convertHtmlNodes } from "./convertHtmlNodes";

interface FlowTextProps {
  flow: ContentFlow;
  /** The fewer the words, the larger they are set. */
  isSized?: boolean;
}

/** Running text with whatever stands in it. */
export function FlowText({ flow, isSized }: FlowTextProps) {
  const { hasAnswerBar } = useCardSide();
  const content = useMemo(
    () => convertHtmlNodes(trimNodes(parseHtml(flow.html), hasAnswerBar), flow.slots),
    [flow, hasAnswerBar],
  );
  return (
    <div dir="auto" className="card-text" data-length={isSized ? lengthOf(flow) : undefined}>
      {content}
    </div>
  );
}

/** Hints, and comparisons with what was typed, have a size of their own. */
const aside = /<a class="hint"[^>]*>[^<]*<\/a>\s*<div class="hint".*?<\/div>|<code id=typeans>.*?<\/code>/gs;
/** A blank counts as what it hides, so that the text keeps its size when the card turns. */
const blank = /<(?:span|input)[^<>]* data-cloze="([^"]*)"[^<>]*>(?:[^<]*<\/span>)?/g;

/** Chinese characters are as wide as two letters. Whatever has a form of its own is no word. */
function lengthOf({ html, slots }: ContentFlow): "word" | "phrase" | "sentence" | "text" {
  if (/<(?:li|td|dd|h\d|blockquote)\b/i.test(html) || slots.some(({ kind }) => kind === "occlusion"))
    return "text";
  const slotTexts = slots.map((slot) =>
    slot.kind === "code" ? slot.code : slot.kind === "math" ? slot.latex?.replace(/\\[a-z]+/gi, "xx") : "",
  );
  const text = replaceTags(html.replace(aside, "").replace(blank, "$1"), "").trim() + slotTexts.join("");
  const width = text.replace(/[\u2e80-\uffef]/g, "xx").length;
  return width <= 14 ? "word" : width <= 32 ? "phrase" : width <= 90 ? "sentence" : "text";
}

/**
 * Templates separate their parts by line breaks, which are nothing once each part has a place of its own. The same holds
 * for a box below the question when the page around the card has one.
 */
function trimNodes(nodes: readonly HtmlNode[], hasAnswerBar = false): readonly HtmlNode[] {
  const isShown = (node: HtmlNode) =>
    isElement(node) ? node.tagName !== "br" : textOf([node]).trim() !== "";
  const isAnswerBox = (node: HtmlNode) => isElement(node) && attributeOf(node, "data-field") !== undefined;
  const last = nodes.findLastIndex((node) => isShown(node) && !(hasAnswerBar && isAnswerBox(node)));
  return nodes.slice(Math.max(nodes.findIndex(isShown), 0), last + 1);
}

/** The running text of a short piece, such as an option. */
export function TokenText({ tokens }: { tokens: readonly ContentToken[] }) {
  const flows = useMemo(() => joinFlow(tokens).filter((piece) => piece.kind === "flow"), [tokens]);
  return flows.map((flow, index) => <FlowText key={index} flow={flow} />);
}
