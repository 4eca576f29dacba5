import {
  attributeOf,
  type HtmlNode,
  hasClass,
  isElement,
  parseHtml,
  textOf,
} from "../../../../core/text/html";

/** Typed correctly, typed wrongly, missing, or unmarked. */
export type TypeDiffKind = "good" | "bad" | "missed" | "plain";

export interface TypeDiffSegment {
  readonly kind: TypeDiffKind;
  readonly text: string;
}

export interface TypedComparison {
  readonly typed: readonly TypeDiffSegment[];
  readonly correct: readonly TypeDiffSegment[];
}

const classKinds = { typeGood: "good", typeBad: "bad", typeMissed: "missed" } as const;

const isSeparator = (node: HtmlNode) =>
  isElement(node) && (node.tagName === "br" || attributeOf(node, "id") === "typearrow");

/** Parses the HTML of a comparison: the typed answer, a line break with an arrow, and the right answer. */
export function splitComparison(html: string): TypedComparison {
  const nodes = parseHtml(html);
  const separator = nodes.findIndex(isSeparator);
  const before = segmentsOf(separator < 0 ? nodes : nodes.slice(0, separator));
  const after = separator < 0 ? [] : segmentsOf(nodes.slice(separator).filter((node) => !isSeparator(node)));
  // Without any marks, the text is only the right answer: nothing was typed.
  return separator >= 0 || before.some((segment) => segment.kind !== "plain")
    ? { typed: before, correct: after }
    : { typed: [], correct: before };
}

function segmentsOf(nodes: readonly HtmlNode[]): TypeDiffSegment[] {
  const segments: TypeDiffSegment[] = [];
  for (const node of nodes) {
    const text = textOf([node]);
    if (!text) continue;
    const marked = isElement(node) && Object.entries(classKinds).find(([name]) => hasClass(node, name));
    const kind = marked ? marked[1] : "plain";
    const last = segments.at(-1);
    if (last?.kind === kind) segments[segments.length - 1] = { kind, text: last.text + text };
    else segments.push({ kind, text });
  }
  return segments;
}
