import { findTemplateTags } from "../../core/text/templateTags";

/** A card template as a tree. Every text is a valid template: invalid tags and sections stay as text. */
export type TemplateNode = TextNode | CommentNode | ReplacementNode | TemplateConditionalNode;

interface TextNode {
  readonly kind: "text";
  text: string;
}

interface CommentNode {
  readonly kind: "comment";
  readonly text: string;
}

/** A field's value, after its filters. `{{text:hint:Front}}` has the filters hint and text, in this order. */
export interface ReplacementNode {
  readonly kind: "replacement";
  readonly key: string;
  readonly filters: readonly string[];
}

/** Shown if its field is not empty or, if negated, only if it is empty. */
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

/** Rendering is recursive: a template with more levels could overflow the stack. */
const maxNesting = 100;

/**
 * In other apps, `{{type:cloze:Text}}` is a single input field below the text of `{{cloze:Text}}`. Here the
 * input fields are inside the text, so a template with both tags would show it twice.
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
        if (open.length < maxNesting)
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

/** The options of a speech filter end at the first colon. What follows may have filters of its own. */
function readReference(reference: string): ReplacementNode {
  const parts = /^tts[ :]/.test(reference) ? reference.split(/:(.*)/s, 2) : reference.split(":");
  const [key = "", ...filters] = parts.map((part) => part.trim()).reverse();
  return { kind: "replacement", key, filters };
}
