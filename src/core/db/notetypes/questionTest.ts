import { isBlankHtml } from "../../text/html";
import { findTemplateTags } from "../../text/templateTags";
import type { AnkiNotetype, AnkiTemplate } from "./AnkiNotetype";
import { fieldPositions } from "./fieldPositions";

/**
 * Returns a function that tells whether a template's question has content for a note's texts. A heading above
 * an empty field is not enough, but a template without fields always has its own text.
 */
export function questionTest(
  notetype: Pick<AnkiNotetype, "flds">,
  { qfmt }: Pick<AnkiTemplate, "qfmt">,
): (fields: readonly string[]) => boolean {
  const positions = fieldPositions(notetype);
  const tags = findTemplateTags(qfmt);
  const hasFields = tags.some(({ kind }) => kind === "replacement");
  return (fields) => {
    const isFilled = (name: string) => !isBlankHtml(fields[positions.get(name) ?? -1] ?? "");
    const sections: boolean[] = [];
    return tags.some(({ kind, value }) => {
      if (kind === "openConditional") sections.push(isFilled(value));
      else if (kind === "openNegated") sections.push(!isFilled(value));
      else if (kind === "closeConditional") sections.pop();
      else if (sections.includes(false)) return false;
      // Filters precede the field's name: "text:Front".
      else if (kind === "replacement") return isFilled(value.slice(value.lastIndexOf(":") + 1).trim());
      else if (kind === "text") return !hasFields && !isBlankHtml(value);
      return false;
    });
  };
}
