import type { AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import type { TemplateEdit } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { isBlankHtml } from "../../core/text/html";
import type { Text } from "../../core/text/Text";
import { parseTemplateNodes, serializeTemplateNodes, type TemplateNode } from "./TemplateNode";
import { texts } from "./texts";

/** The state of the template editor. */
export interface TemplateForm {
  /** The note type to which the template will be saved. */
  readonly notetype: AnkiNotetype;
  /** The stored template and its note type. `undefined` for a new one. */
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

/** Parses the blocks again for the fields of another note type. */
export const withNotetype = (form: TemplateForm, notetype: AnkiNotetype): TemplateForm => ({
  ...form,
  notetype,
  front: nodesOf(serializeTemplateNodes(form.front), notetype),
  back: nodesOf(serializeTemplateNodes(form.back), notetype),
});

/** Returns the change to store. In another note type, the template is added as a new one. */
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
