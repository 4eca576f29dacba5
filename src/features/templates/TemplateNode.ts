import {
  delimitersOf,
  findTemplateTags,
  type TagDelimiters,
  type TemplateTag,
  writeTag,
} from "../../core/text/templateTags";

/**
 * A card template as the blocks of its editor. Each block keeps its original source until the learner changes
 * it, so that saving without changes gives the same text.
 */
export type TemplateNode = TextNode | FieldNode | VariableNode | ConditionNode | LockedNode;

/** HTML or plain text between the tags. */
export interface TextNode {
  readonly kind: "text";
  readonly id: number;
  readonly text: string;
  /** Only white space between two tags. It is invisible on the card, so the editor shows no block for it. */
  readonly isGap?: boolean;
}

/** How a field is shown. These words precede its name in the tag. */
const templateFilters = ["", "text", "type", "hint", "cloze", "type:cloze"] as const;
export type TemplateFilter = (typeof templateFilters)[number];

export interface FieldNode {
  readonly kind: "field";
  readonly id: number;
  readonly name: string;
  readonly filter: TemplateFilter;
  /** The original tag. `undefined` after the block was changed. */
  readonly source?: string;
}

/** A tag that is not for a field, such as the front side or the deck's name. */
interface VariableNode {
  readonly kind: "variable";
  readonly id: number;
  readonly name: string;
  readonly source?: string;
}

/** Whether the blocks in a condition are shown always, or depending on whether its field is empty. */
export type TemplateConditionKind = "none" | "notEmpty" | "empty";

export interface ConditionNode {
  readonly kind: "condition";
  readonly id: number;
  readonly name: string;
  readonly condition: TemplateConditionKind;
  readonly children: readonly TemplateNode[];
  readonly source?: { readonly open: string; readonly close: string };
}

/**
 * Source without a block of its own, such as text to speech, comments or several filters. The learner can
 * only move or delete it, not edit it.
 */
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

/** More than any real template has. Cards do not support deeper conditions either. */
const maxNesting = 100;

export function parseTemplateNodes(template: string, fieldNames: readonly string[]): TemplateNode[] {
  const root: TemplateNode[] = [];
  const open: { tag: TemplateTag; children: TemplateNode[] }[] = [];
  const add = (...nodes: TemplateNode[]) => (open.at(-1)?.children ?? root).push(...nodes);
  const locked = ({ source }: TemplateTag): LockedNode => ({ kind: "locked", id: nextId(), source });

  for (const tag of findTemplateTags(template)) {
    const { kind, value, source } = tag;
    if (kind === "text") add({ kind, id: nextId(), text: source, isGap: source.trim() === "" });
    else if (kind === "replacement") add(referenceNode(tag, fieldNames) ?? locked(tag));
    else if ((kind === "openConditional" || kind === "openNegated") && open.length < maxNesting)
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
  // A condition without an end is no condition: the card shows its tag as text.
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

/** Returns the template for these blocks. */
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

/** Returns the blocks for template source that the learner has just composed. */
export const composedNodes = (template: string, fieldNames: readonly string[]): TemplateNode[] =>
  parseTemplateNodes(template, fieldNames).map(withoutSource);

/** Inserts new blocks, with a space to the blocks beside them: the words of two fields would stick together. */
export function withInserted(
  nodes: readonly TemplateNode[],
  place: number,
  added: readonly TemplateNode[],
): TemplateNode[] {
  const gapAt = (index: number): TextNode[] =>
    (nodes[index]?.kind ?? "text") === "text"
      ? []
      : [{ kind: "text", id: nextId(), text: "\n", isGap: true }];
  return [...nodes.slice(0, place), ...gapAt(place - 1), ...added, ...gapAt(place), ...nodes.slice(place)];
}

/** Removes the original tags, so that new ones are written with the delimiters of the template. */
function withoutSource(node: TemplateNode): TemplateNode {
  if (node.kind === "text" || node.kind === "locked") return node;
  if (node.kind !== "condition") return { ...node, source: undefined };
  return { ...node, source: undefined, children: node.children.map(withoutSource) };
}

/** A tag that sets the delimiters only works at the very start of a template. */
export const isDelimiterNode = (node: TemplateNode | undefined): node is LockedNode =>
  node?.kind === "locked" && findTemplateTags(node.source)[0]?.kind === "delimiters";
