import type { AnkiNoteField, AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import type { Text } from "../../core/text/Text";
import { cardTypePresetFor } from "./cardTypePresetFor";

/**
 * Returns the translated name of a note type. Built-in ones are stored in one language. The names of imported
 * ones contain their kind, which is translated: "GRE 基础问答".
 */
export function notetypeDisplayName({ name, preventDeletion, originalStockKind }: AnkiNotetype): Text {
  if (originalStockKind <= 0) return { zh: name, en: name };
  const { title } = cardTypePresetFor(originalStockKind);
  return preventDeletion ? title : { zh: name, en: withTitle(name, title) };
}

function withTitle(name: string, { zh, en }: Text): string {
  const before = name.split(zh)[0]!.trim();
  if (!name.includes(zh)) return name;
  const after = name.slice(name.indexOf(zh) + zh.length).replace(/^ \(卡片 (\d+)\)$/, " ($1)");
  return `${before && `${before} `}${en}${after}`;
}

/** Returns the translated name of a template. A built-in one is named after its note type, with a number. */
export function templateDisplayName(
  notetype: AnkiNotetype,
  { name, ord, preventDeletion, originalStockKind }: AnkiTemplate,
): Text {
  if (!preventDeletion) return { zh: name, en: withTitle(name, cardTypePresetFor(originalStockKind).title) };
  const { zh, en } = notetypeDisplayName(notetype);
  return notetype.tmpls.length === 1 ? { zh, en } : { zh: `${zh} ${ord + 1}`, en: `${en} ${ord + 1}` };
}

/** Translates the text in the built-in template for choice questions, which is stored in Chinese. */
export const templateWords = (html: string): Text => ({
  zh: html,
  en: html.replace(/(class="choice-correct-badge">\s*)正确答案：/, "$1Correct answer: "),
});

/** Returns the translated description of a field. For built-in fields, it is stored in Chinese. */
export function fieldDescription(
  { originalStockKind }: Pick<AnkiNotetype, "originalStockKind">,
  { name, description }: AnkiNoteField,
): Text {
  const [zh, en] = (["zh", "en"] as const).map(
    (language) =>
      stockNotetypeForKind(originalStockKind, language).flds.find((field) => field.name === name)
        ?.description,
  );
  return { zh: description, en: description === zh ? (en ?? "") : description };
}
