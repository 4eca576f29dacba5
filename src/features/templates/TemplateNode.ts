import {
  delimitersOf,
  findTemplateTags,
  type TagDelimiters,
  type TemplateTag,
  writeTag,
} from "../../core/text/templateTags";

/**
 * A card template as the blocks of its editor. Each block keeps what stands in the template until the learner changes
 * that very block: what is opened and saved again comes out as it was.
 */
export type TemplateNode = TextNode | FieldNode | VariableNode | ConditionNode | LockedNode;

/** HTML or plain text between the tags. */
export interface TextNode {
  readonly kind: "text";
  readonly id: number;
  readonly text: string;
  /** Only white space between two tags: it shows nothing on a card, and the editor shows no block for it. */
  readonly isGap?: boolean;
}

/** How a field is shown: the words before its name, or none. */
const templateFilters = ["", "text", "type", "hint", "cloze", "type:cloze"] as const;
export type TemplateFilter = (typeof templateFilters)[number];

export interface FieldNode {
  readonly kind: "field";
  readonly id: number;
  readonly name: string;
  readonly filter: TemplateFilter;
  /** As written; gone once the block was changed. */
  readonly source?: string;
}

/** A tag that names no field: the front side, the deck's name. */
interface VariableNode {
  readonly kind: "variable";
  readonly id: number;
  readonly name: string;
  readonly source?: string;
}

/** When the blocks inside a condition are shown, by its field. */
export type TemplateConditionKind = "none" | "notEmpty" | "empty";

export interface ConditionNode {
  readonly kind: "condition";
  readonly id: number;
  readonly name: string;
  readonly condition: TemplateConditionKind;
  readonly children: readonly TemplateNode[];
  readonly source?: { readonly open: string; readonly close: string };
}

/** What the editor has no words for: speech, comments, several filters. It can be moved or deleted, and no more. */
export interface LockedNode {
  readonly kind: "locked";
  readonly id: number;
  readonly source: string;
}

let lastId = 0;
const nextId = () => {
  lastId += 1;
  return lastId;
};

/** Deeper than any author goes; the cards know no deeper conditions either. */
const deepestNesting = 100;

export function parseTemplateNodes(template: string, fieldNames: readonly string[]): TemplateNode[] {
  const root: TemplateNode[] = [];
  const open: { tag: TemplateTag; children: TemplateNode[] }[] = [];
  const add = (...nodes: TemplateNode[]) => (open.at(-1)?.children ?? root).push(...nodes);
  const locked = ({ source }: TemplateTag): LockedNode => ({ kind: "locked", id: nextId(), source });

  for (const tag of findTemplateTags(template)) {
    const { kind, value, source } = tag;
    if (kind === "text") add({ kind, id: nextId(), text: source, isGap: source.trim() === "" });
    else if (kind === "replacement") add(referenceNode(tag, fieldNames) ?? locked(tag));
    else if ((kind === "openConditional" || kind === "openNegated") && open.length < deepestNesting)
      open.push({ tag, children: [] });
    else if (kind === "closeConditional" && open.at(-1)?.tag.value === value) {
      const { tag: opener, children } = open.pop()!;
      add({
        kind: "condition",
        id: nextId(),
        name: value,
        condition: opener.kind === "openNegated" ? "empty" : "notEmpty",
        children,
        source: { open: opener.source, close: source },
      });
    } else add(locked(tag));
  }
  // A condition that is never closed is none: the card shows its tag as it stands there.
  for (let section = open.pop(); section; section = open.pop()) add(locked(section.tag), ...section.children);
  return root;
}

function referenceNode(
  { value, source }: TemplateTag,
  fieldNames: readonly string[],
): FieldNode | VariableNode | undefined {
  const parts = value.split(":").map((part) => part.trim());
  const name = parts.pop()!;
  if (parts.length === 0)
    return fieldNames.includes(name)
      ? { kind: "field", id: nextId(), name, filter: "", source }
      : { kind: "variable", id: nextId(), name, source };
  const filter = templateFilters.find((word) => word !== "" && word === parts.join(":"));
  return filter ? { kind: "field", id: nextId(), name, filter, source } : undefined;
}

/** The template that these blocks make. */
export function serializeTemplateNodes(nodes: readonly TemplateNode[]): string {
  const [first] = nodes;
  return writeNodes(nodes, delimitersOf(first?.kind === "locked" ? first.source : ""));
}

const writeNodes = (nodes: readonly TemplateNode[], delimiters: TagDelimiters): string =>
  nodes.map((node) => writeNode(node, delimiters)).join("");

function writeNode(node: TemplateNode, delimiters: TagDelimiters): string {
  switch (node.kind) {
    case "text":
      return node.text;
    case "locked":
      return node.source;
    case "variable":
      return node.source ?? writeTag("replacement", node.name, delimiters);
    case "field": {
      const value = node.filter ? `${node.filter}:${node.name}` : node.name;
      return node.source ?? writeTag("replacement", value, delimiters);
    }
    case "condition": {
      const { name, condition, source } = node;
      const children = writeNodes(node.children, delimiters);
      if (condition === "none") return children;
      const opener = condition === "empty" ? "openNegated" : "openConditional";
      return [
        source?.open ?? writeTag(opener, name, delimiters),
        children,
        source?.close ?? writeTag("closeConditional", name, delimiters),
      ].join("");
    }
  }
}

/** The blocks for a piece of template that the learner has just composed. */
export const composedNodes = (template: string, fieldNames: readonly string[]): TemplateNode[] =>
  parseTemplateNodes(template, fieldNames).map(withoutSource);

/** So that it is written with the delimiters of the template that it comes into. */
function withoutSource(node: TemplateNode): TemplateNode {
  if (node.kind === "text" || node.kind === "locked") return node;
  if (node.kind !== "condition") return { ...node, source: undefined };
  return { ...node, source: undefined, children: node.children.map(withoutSource) };
}

/** The tag that chooses delimiters for the whole template works only at its very beginning. */
export const isDelimiterNode = (node: TemplateNode | undefined): node is LockedNode =>
  node?.kind === "locked" && findTemplateTags(node.source)[0]?.kind === "delimiters";
