import { isBlankHtml } from "../../core/text/html";
import { applyTemplateFilters } from "./applyTemplateFilters";
import { parseTemplate, type ReplacementNode, type TemplateNode } from "./parseTemplate";

/** A note's field texts by field name, in the order of the fields. */
export type FieldValues = ReadonlyMap<string, string>;

export interface TemplateRenderContext {
  /** 0 is the first template, or the first cloze number. */
  readonly cardOrdinal: number;
  readonly fieldValues: FieldValues;
  /** Values that templates can use besides fields, such as the name of the deck. Fields take precedence. */
  readonly variables?: FieldValues;
  /** The HTML of the question side. Only set for the answer side. */
  readonly questionHtml?: string;
  /** The typed answer or, for several blanks, a JSON object from blank index to text. */
  readonly typedAnswer?: string;
}

/**
 * Renders one side of a card as HTML. The output ends once it is many times as long as all texts of the card:
 * only an attack repeats them so often, to freeze the phone.
 */
export function renderTemplate(template: string, context: TemplateRenderContext): string {
  const { fieldValues, questionHtml = "" } = context;
  const texts = [template, questionHtml, ...fieldValues.values()];
  const maxLength = 1_000_000 + 5 * texts.reduce((sum, text) => sum + text.length, 0);
  return renderNodes(parsedTemplate(template), context, maxLength);
}

/** All cards of a note type share two templates, so each is parsed once. */
const cache = new Map<string, TemplateNode[]>();

function parsedTemplate(template: string): TemplateNode[] {
  let nodes = cache.get(template);
  if (!nodes) {
    nodes = parseTemplate(template);
    if (cache.size >= 100) cache.clear();
    cache.set(template, nodes);
  }
  return nodes;
}

function renderNodes(
  nodes: readonly TemplateNode[],
  context: TemplateRenderContext,
  maxLength: number,
): string {
  let html = "";
  for (const node of nodes) {
    if (html.length > maxLength) break;
    if (node.kind === "text") html += node.text;
    else if (node.kind === "replacement") html += renderReference(node, context);
    else if (node.kind === "conditional") {
      const isFilled = !isBlankHtml(textFor(node.key, context) ?? "");
      if (isFilled !== node.negated) html += renderNodes(node.children, context, maxLength - html.length);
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
