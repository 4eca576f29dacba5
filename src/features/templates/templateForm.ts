import type { AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import type { TemplateEdit } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { isBlankHtml } from "../../core/text/html";
import type { Text } from "../../core/text/Text";
import { parseTemplateNodes, serializeTemplateNodes, type TemplateNode } from "./TemplateNode";
import { texts } from "./texts";

/** What the template editor holds until it is saved. */
export interface TemplateForm {
  /** The note type that the template will belong to. */
  readonly notetype: AnkiNotetype;
  /** The template that is edited, and where it comes from; none for a new one. */
  readonly before?: { readonly notetype: AnkiNotetype; readonly template: AnkiTemplate };
  readonly name: string;
  readonly front: readonly TemplateNode[];
  readonly back: readonly TemplateNode[];
}

const nodesOf = (template: string, { flds }: AnkiNotetype) =>
  parseTemplateNodes(
    template,
    flds.map((field) => field.name),
  );

export function templateForm(notetype: AnkiNotetype, template?: AnkiTemplate): TemplateForm {
  return {
    notetype,
    before: template && { notetype, template },
    name: template?.name ?? "",
    front: nodesOf(template?.qfmt ?? "", notetype),
    back: nodesOf(template?.afmt ?? "", notetype),
  };
}

/** The same blocks for the fields of another note type. */
export const withNotetype = (form: TemplateForm, notetype: AnkiNotetype): TemplateForm => ({
  ...form,
  notetype,
  front: nodesOf(serializeTemplateNodes(form.front), notetype),
  back: nodesOf(serializeTemplateNodes(form.back), notetype),
});

/** What the store is told. A template that is saved into another note type than its own is a new one there. */
export function templateEdit({ notetype, before, name, front, back }: TemplateForm): TemplateEdit {
  const { bqfmt = "", bafmt = "", did } = before?.template ?? {};
  return {
    notetypeId: notetype.id,
    ord: before?.notetype.id === notetype.id ? before.template.ord : undefined,
    name: name.trim(),
    qfmt: serializeTemplateNodes(front),
    afmt: serializeTemplateNodes(back),
    bqfmt,
    bafmt,
    did,
  };
}

export interface TemplateErrors {
  readonly name?: Text;
  readonly front?: Text;
}

export function templateErrors({ name, front, notetype }: TemplateForm): TemplateErrors {
  return { name: name.trim() ? undefined : texts.templateNeedsName, front: frontError(front, notetype) };
}

function frontError(front: readonly TemplateNode[], { type }: AnkiNotetype): Text | undefined {
  if (!front.some(showsSomething)) return texts.showsNothing;
  return type === 1 && !front.some(asksForBlanks) ? texts.needsClozeField : undefined;
}

function showsSomething(node: TemplateNode): boolean {
  if (node.kind === "text") return !isBlankHtml(node.text);
  if (node.kind === "condition") return node.children.some(showsSomething);
  return node.kind !== "variable" || node.name !== "FrontSide";
}

function asksForBlanks(node: TemplateNode): boolean {
  if (node.kind === "condition") return node.children.some(asksForBlanks);
  return node.kind === "field"
    ? node.filter.endsWith("cloze")
    : node.kind === "locked" && /cloze/.test(node.source);
}
