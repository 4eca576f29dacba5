import type { ReactNode } from "react";
import TypeIcon from "~icons/material-symbols/keyboard-outline-rounded";
import HintIcon from "~icons/material-symbols/lightbulb-outline-rounded";
import ClozeIcon from "~icons/material-symbols/space-bar-rounded";
import PlainIcon from "~icons/material-symbols/text-fields-rounded";
import StandardIcon from "~icons/material-symbols/visibility-outline-rounded";
import type { FieldContentType } from "../../core/db/notetypes/AnkiNotetype";
import type { Text } from "../../core/text/Text";
import type { TemplateConditionKind, TemplateFilter } from "./TemplateNode";
import type { TemplateContext } from "./templateContext";

interface FilterLook {
  readonly icon: ReactNode;
  /** The label on a block. */
  readonly short: Text;
  readonly title: Text;
  readonly explanation: Text;
}

/** How a card can show a field. */
export const filterLooks: Readonly<Record<TemplateFilter, FilterLook>> = {
  "": {
    icon: <StandardIcon />,
    short: { zh: "默认", en: "Standard" },
    title: { zh: "标准显示", en: "Standard" },
    explanation: { zh: "直接显示字段完整内容", en: "Display full field content directly" },
  },
  text: {
    icon: <PlainIcon />,
    short: { zh: "纯文本", en: "Plain Text" },
    title: { zh: "纯文本", en: "Plain Text" },
    explanation: { zh: "清除排版与格式", en: "Strip formatting and style" },
  },
  type: {
    icon: <TypeIcon />,
    short: { zh: "输入框", en: "Type In" },
    title: { zh: "输入框", en: "Type In Box" },
    explanation: { zh: "正面输入拼写，背面对比", en: "Type on front, compare on back" },
  },
  hint: {
    icon: <HintIcon />,
    short: { zh: "提示", en: "Hint" },
    title: { zh: "展开提示", en: "Hint" },
    explanation: { zh: "折叠内容，点击后显示", en: "Collapse content, tap to expand" },
  },
  cloze: {
    icon: <ClozeIcon />,
    short: { zh: "填空", en: "Cloze" },
    title: { zh: "填空", en: "Cloze" },
    explanation: { zh: "渲染填空题挖空效果", en: "Render fill-in-the-blank occlusion" },
  },
  "type:cloze": {
    icon: <TypeIcon />,
    short: { zh: "填空输入", en: "Type Blanks" },
    title: { zh: "填空输入", en: "Type the Blanks" },
    explanation: { zh: "在挖空处输入，背面对比", en: "Type into the blanks, compare on back" },
  },
};

/** When a condition shows its blocks. */
export const conditionLooks: Readonly<Record<TemplateConditionKind, { short: Text; title: Text }>> = {
  none: { short: { zh: "无条件", en: "Always" }, title: { zh: "总是显示", en: "Always Show" } },
  notEmpty: {
    short: { zh: "非空时显示", en: "If Not Empty" },
    title: { zh: "有内容时显示", en: "Show When Not Empty" },
  },
  empty: {
    short: { zh: "空值时显示", en: "If Empty" },
    title: { zh: "为空时显示", en: "Show When Empty" },
  },
};

const textFilters: readonly TemplateFilter[] = ["", "text", "hint", "cloze"];
const textAndTypeFilters: readonly TemplateFilter[] = ["", "text", "type", "hint", "cloze"];
const filtersByContent: Readonly<Record<FieldContentType, readonly TemplateFilter[]>> = {
  richText: textAndTypeFilters,
  plainText: textAndTypeFilters,
  code: textAndTypeFilters,
  markdown: textFilters,
  latex: textFilters,
  phonetic: textFilters,
  image: [""],
  audio: [""],
  video: [""],
  imageOcclusion: [""],
  drawing: [""],
  cloze: ["cloze"],
};

/**
 * Returns how a field can be shown, depending on its content. Blanks need a cloze note type or a cloze field.
 * The present filter is always included.
 */
export function filtersFor(
  { name, filter: present }: { name?: string; filter?: TemplateFilter },
  { fields, isCloze }: TemplateContext,
): readonly TemplateFilter[] {
  const { contentType = "richText" } = fields.find((field) => field.name === name)?.formatConfig ?? {};
  const suited = filtersByContent[contentType].filter(
    (filter) => filter !== "cloze" || isCloze || contentType === "cloze",
  );
  return [...new Set([...suited, ...(present === undefined ? [] : [present])])];
}
