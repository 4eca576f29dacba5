import { renameFieldsInTemplate } from "../../text/templateTags";
import type { AnkiTemplate } from "./AnkiNotetype";

/** Renames fields in card templates. The keys of `newNames` are the old names. */
export function renameFieldsInTemplates(
  templates: readonly AnkiTemplate[],
  newNames: ReadonlyMap<string, string>,
): AnkiTemplate[] {
  const rename = (text: string) => renameFieldsInTemplate(text, newNames);
  return templates.map((template) => ({
    ...template,
    qfmt: rename(template.qfmt),
    afmt: rename(template.afmt),
    bqfmt: rename(template.bqfmt),
    bafmt: rename(template.bafmt),
  }));
}
