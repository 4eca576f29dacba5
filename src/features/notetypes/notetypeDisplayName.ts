import type { AnkiNoteField, AnkiNotetype, AnkiTemplate } from "../../core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../core/db/setup/buildStockNotetypes";
import type { Text } from "../../core/text/Text";
import { cardTypePresetFor } from "./cardTypePresetFor";

/**
 * Built-in note types are stored under one name and shown in the learner's language. Imported ones are called after their
 * deck and their kind: "GRE 基础问答".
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

/** A built-in template is called like its note type, with a number where there are several. */
export function templateDisplayName(
  notetype: AnkiNotetype,
  { name, ord, preventDeletion, originalStockKind }: AnkiTemplate,
): Text {
  if (!preventDeletion) return { zh: name, en: withTitle(name, cardTypePresetFor(originalStockKind).title) };
  const { zh, en } = notetypeDisplayName(notetype);
  return notetype.tmpls.length === 1 ? { zh, en } : { zh: `${zh} ${ord + 1}`, en: `${en} ${ord + 1}` };
}

/** What the built-in template for choices says beside its fields is stored in Chinese. */
export const templateWords = (html: string): Text => ({
  zh: html,
  en: html.replace(/(class="choice-correct-badge">\s*)正确答案：/, "$1Correct answer: "),
});

/** What a field is for. That of a built-in one is stored in Chinese. */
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
