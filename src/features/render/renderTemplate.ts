import { isBlankHtml } from "../../core/text/html";
import { applyTemplateFilters } from "./applyTemplateFilters";
import { parseTemplate, type ReplacementNode, type TemplateNode } from "./parseTemplate";

/** A note's field texts by field name, in the order of the fields. */
export type FieldValues = ReadonlyMap<string, string>;

export interface TemplateRenderContext {
  /** 0 is the first template, or the first cloze number. */
  readonly cardOrdinal: number;
  readonly fieldValues: FieldValues;
  /** What a card can name beside its fields, such as its deck. A field of the same name comes first. */
  readonly variables?: FieldValues;
  /** Only while the answer side is rendered. */
  readonly questionHtml?: string;
  /** What the learner typed; for several blanks, a JSON object from blank index to text. */
  readonly typedAnswer?: string;
}

/**
 * The HTML of one card side. A card says each of its texts a few times at most: what is many times as long as all of them
 * was made to hold the phone up, and ends there.
 */
export function renderTemplate(template: string, context: TemplateRenderContext): string {
  const { fieldValues, questionHtml = "" } = context;
  const texts = [template, questionHtml, ...fieldValues.values()];
  const longest = 1_000_000 + 5 * texts.reduce((sum, text) => sum + text.length, 0);
  return renderNodes(parsedTemplate(template), context, longest);
}

/** All cards of a note type share two texts, so parsing them once is enough. */
const parsed = new Map<string, TemplateNode[]>();

function parsedTemplate(template: string): TemplateNode[] {
  let nodes = parsed.get(template);
  if (!nodes) {
    nodes = parseTemplate(template);
    if (parsed.size >= 100) parsed.clear();
    parsed.set(template, nodes);
  }
  return nodes;
}

function renderNodes(
  nodes: readonly TemplateNode[],
  context: TemplateRenderContext,
  longest: number,
): string {
  let html = "";
  for (const node of nodes) {
    if (html.length > longest) break;
    if (node.kind === "text") html += node.text;
    else if (node.kind === "replacement") html += renderReference(node, context);
    else if (node.kind === "conditional") {
      const isFilled = !isBlankHtml(textFor(node.key, context) ?? "");
      if (isFilled !== node.negated) html += renderNodes(node.children, context, longest - html.length);
    }
  }
  return html;
}

const textFor = (key: string, { fieldValues, variables }: TemplateRenderContext) =>
  fieldValues.get(key) ?? variables?.get(key);

function renderReference({ key, filters }: ReplacementNode, context: TemplateRenderContext): string {
  if (key === "FrontSide") return context.questionHtml ?? "";
  const value = textFor(key, context);
  if (value === undefined && key.includes(":")) {
    // Speech of a filtered field: "{{tts en_US:cloze:Text}}".
    const [field = "", ...inner] = key.split(":").reverse();
    return renderReference({ kind: "replacement", key: field, filters: [...inner, ...filters] }, context);
  }
  return filters.length ? applyTemplateFilters({ value: value ?? "", filters, key, context }) : (value ?? "");
}
