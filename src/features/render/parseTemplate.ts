import { findTemplateTags } from "../../core/text/templateTags";

/**
 * A card template as a tree. Any text is a template: what makes no sense as a tag or section stays there as written.
 */
export type TemplateNode = TextNode | CommentNode | ReplacementNode | TemplateConditionalNode;

interface TextNode {
  readonly kind: "text";
  text: string;
}

interface CommentNode {
  readonly kind: "comment";
  readonly text: string;
}

/** A field's value, changed by filters: `{{text:hint:Front}}` has the filters hint and text, in this order. */
export interface ReplacementNode {
  readonly kind: "replacement";
  readonly key: string;
  readonly filters: readonly string[];
}

/** Shown only when its field holds something, or, when negated, only when it holds nothing. */
interface TemplateConditionalNode {
  readonly kind: "conditional";
  readonly key: string;
  readonly negated: boolean;
  readonly children: readonly TemplateNode[];
}

interface OpenSection {
  key: string;
  negated: boolean;
  children: TemplateNode[];
}

/** Rendering follows the nesting; a template made to exhaust the phone must not get that far. */
const deepestNesting = 100;

/**
 * Other apps make of `{{type:cloze:Text}}` a lone box to type in, below the text of `{{cloze:Text}}`. Here the boxes
 * stand in the text, and with both it would be there twice.
 */
function withoutRepeatedClozes(template: string): string {
  const typed = new Set(template.match(/(?<=\{\{type:)cloze:[^{}]*(?=\}\})/g));
  return template.replace(/\{\{(cloze:[^{}]*)\}\}/g, (tag, reference) => (typed.has(reference) ? "" : tag));
}

export function parseTemplate(template: string): TemplateNode[] {
  const root: TemplateNode[] = [];
  const open: OpenSection[] = [];
  const append = (...nodes: TemplateNode[]) => {
    const list = open.at(-1)?.children ?? root;
    for (const node of nodes) {
      const last = list.at(-1);
      if (node.kind === "text" && last?.kind === "text") last.text += node.text;
      else list.push(node);
    }
  };

  for (const { kind, value } of findTemplateTags(withoutRepeatedClozes(template))) {
    switch (kind) {
      case "text":
      case "comment":
        append({ kind, text: value });
        break;
      case "replacement":
        append(readReference(value));
        break;
      case "openConditional":
      case "openNegated":
        if (open.length < deepestNesting)
          open.push({ key: value, negated: kind === "openNegated", children: [] });
        break;
      case "closeConditional":
        if (open.at(-1)?.key === value) append({ kind: "conditional", ...open.pop()! });
        else append({ kind: "text", text: `{{/${value}}}` });
    }
  }
  for (let section = open.pop(); section; section = open.pop()) {
    append({ kind: "text", text: `{{${section.negated ? "^" : "#"}${section.key}}}` }, ...section.children);
  }
  return root;
}

/** The speech filter has blanks and values of its own, so only the first colon ends it. */
function readReference(reference: string): ReplacementNode {
  const parts = /^tts[ :]/.test(reference) ? reference.split(/:(.*)/s, 2) : reference.split(":");
  const [key = "", ...filters] = parts.map((part) => part.trim()).reverse();
  return { kind: "replacement", key, filters };
}
