import { findTemplateTags, type TemplateTag } from "./templateTags";

interface Sides {
  readonly qfmt: string;
  readonly afmt: string;
}

interface TemplateCheck extends Sides {
  readonly fieldNames: readonly string[];
  /** The learner's template, which this one would replace. */
  readonly before?: Sides;
}

export type TemplateProblem =
  | { readonly kind: "openSection" }
  | { readonly kind: "unknownFields"; readonly names: readonly string[] }
  /** The question has no field, so all cards would look the same. */
  | { readonly kind: "emptyQuestion" }
  /** Blanks would be filled in, or the input for a typed answer would be missing. */
  | { readonly kind: "lostFilter"; readonly name: string };

const alwaysKnown = ["FrontSide", "Tags", "Type", "Deck", "Subdeck", "Card"];
/** One or two unknown fields may be typos. They are shown as nothing. */
const maxUnknown = 2;

/** Checks a template that an AI wrote. Returns `undefined` if it can replace the learner's own template. */
export function validateTemplate({
  qfmt,
  afmt,
  fieldNames,
  before,
}: TemplateCheck): TemplateProblem | undefined {
  const question = findTemplateTags(qfmt);
  const tags = [...question, ...findTemplateTags(afmt)];
  const knownNames = new Set([...fieldNames, ...alwaysKnown]);
  if (!isBalanced(question) || !isBalanced(findTemplateTags(afmt))) return { kind: "openSection" };
  const names = tags.map(fieldOf).filter((name) => name !== "" && !knownNames.has(name));
  if (names.length > maxUnknown) return { kind: "unknownFields", names };
  if (!question.some((tag) => tag.kind === "replacement" && fieldNames.includes(fieldOf(tag))))
    return { kind: "emptyQuestion" };
  for (const side of ["qfmt", "afmt"] as const) {
    const newTags = findTemplateTags(side === "qfmt" ? qfmt : afmt);
    for (const filter of ["cloze", "type"]) {
      const name = findTemplateTags(before?.[side] ?? "")
        .filter((tag) => hasFilter(tag, filter))
        .map(fieldOf)
        .find((field) => !keepsFilter(newTags, field, filter));
      if (name) return { kind: "lostFilter", name };
    }
  }
  return undefined;
}

/** The answer may show a typed field without its filter, but a field with blanks always needs one. */
function keepsFilter(tags: readonly TemplateTag[], name: string, filter: string): boolean {
  const fieldTags = tags.filter((tag) => tag.kind === "replacement" && fieldOf(tag) === name);
  const showsQuestion = tags.some((tag) => fieldOf(tag) === "FrontSide");
  if (fieldTags.length === 0) return showsQuestion;
  return filter === "cloze"
    ? fieldTags.every((tag) => hasFilter(tag, filter))
    : showsQuestion || fieldTags.some((tag) => hasFilter(tag, filter));
}

const hasFilter = ({ kind, value }: TemplateTag, filter: string) =>
  kind === "replacement" &&
  value
    .split(":")
    .slice(0, -1)
    .some((part) => part.trim() === filter);

/** The field that a tag names, or an empty text. */
function fieldOf({ kind, value }: TemplateTag): string {
  if (kind === "openConditional" || kind === "openNegated") return value;
  if (kind !== "replacement") return "";
  return value.slice(value.lastIndexOf(":") + 1).trim();
}

/** Whether all sections are closed. The end of a section also closes those inside it. */
function isBalanced(tags: readonly TemplateTag[]): boolean {
  const open: string[] = [];
  for (const { kind, value } of tags) {
    if (kind === "openConditional" || kind === "openNegated") open.push(value);
    if (kind !== "closeConditional") continue;
    const start = open.lastIndexOf(value);
    if (start < 0) return false;
    open.length = start;
  }
  return open.length === 0;
}
