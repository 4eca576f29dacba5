import { isBlankHtml } from "../../text/html";
import { findTemplateTags } from "../../text/templateTags";
import type { AnkiNotetype, AnkiTemplate } from "./AnkiNotetype";
import { fieldPositions } from "./fieldPositions";

/**
 * Tells of a note's texts whether a template asks anything of them. A heading above an empty field is no question; a
 * template that names no field asks with its own words.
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
      // Filters stand before the name.
      else if (kind === "replacement") return isFilled(value.slice(value.lastIndexOf(":") + 1).trim());
      else if (kind === "text") return !hasFields && !isBlankHtml(value);
      return false;
    });
  };
}
