import type { ReactNode } from "react";
import TreeIcon from "~icons/material-symbols/account-tree-outline-rounded";
import CopyIcon from "~icons/material-symbols/content-copy-outline-rounded";
import FlagIcon from "~icons/material-symbols/flag-outline-rounded";
import FolderIcon from "~icons/material-symbols/folder-open-outline-rounded";
import RuleIcon from "~icons/material-symbols/horizontal-rule-rounded";
import TagIcon from "~icons/material-symbols/label-outline-rounded";
import LayersIcon from "~icons/material-symbols/layers-outline-rounded";
import CardIcon from "~icons/material-symbols/style-outline-rounded";
import TextIcon from "~icons/material-symbols/text-fields-rounded";
import { sameInBoth, type Text } from "../../core/text/Text";

/** What a card can show besides the fields of its note. */
export interface TemplateSystemVariable {
  readonly name: string;
  readonly label: Text;
  readonly description: Text;
  readonly icon: ReactNode;
}

export const templateVariables: readonly TemplateSystemVariable[] = [
  {
    name: "FrontSide",
    label: { zh: "正面渲染结果", en: "Front Side" },
    description: { zh: "正面渲染 HTML (仅背面)", en: "Everything the front shows" },
    icon: <CopyIcon />,
  },
  {
    name: "Tags",
    label: { zh: "笔记标签", en: "Tags" },
    description: { zh: "笔记标签列表", en: "The note's tags" },
    icon: <TagIcon />,
  },
  {
    name: "Type",
    label: { zh: "笔记类型名称", en: "Note Type Name" },
    description: { zh: "笔记类型名称", en: "Name of the note type" },
    icon: <LayersIcon />,
  },
  {
    name: "Deck",
    label: { zh: "卡包完整名称", en: "Full deck name" },
    description: { zh: "完整卡包名称", en: "With its parent decks" },
    icon: <FolderIcon />,
  },
  {
    name: "Subdeck",
    label: { zh: "子卡包名称", en: "Subdeck name" },
    description: { zh: "最末级子卡包", en: "Only the last part of the name" },
    icon: <TreeIcon />,
  },
  {
    name: "Card",
    label: { zh: "模板名称", en: "Template Name" },
    description: { zh: "模板名称", en: "Name of this card's template" },
    icon: <CardIcon />,
  },
  {
    name: "CardFlag",
    label: { zh: "卡片标志", en: "Card Flag" },
    description: { zh: "卡片颜色标记", en: "The card's color mark" },
    icon: <FlagIcon />,
  },
];

/** Common parts of cards, ready to insert. */
export interface TemplateLayoutPreset {
  readonly key: string;
  readonly title: Text;
  readonly description: Text;
  readonly text: Text;
  readonly icon: ReactNode;
}

export const templateLayouts: readonly TemplateLayoutPreset[] = [
  {
    key: "custom_text",
    title: { zh: "普通文字占位", en: "Text" },
    description: {
      zh: "插入一段可直接自由编辑的文本内容",
      en: "Text of your own, edited in place",
    },
    text: { zh: "文本", en: "Text" },
    icon: <TextIcon />,
  },
  {
    key: "divider",
    title: { zh: "正反面分界线", en: "Answer Divider" },
    description: {
      zh: "背面标准分界线，上方显示正面，下方显示答案",
      en: "A line on the back: above it the front, below it the answer",
    },
    text: { zh: '<hr id="answer">\n', en: '<hr id="answer">\n' },
    icon: <RuleIcon />,
  },
];

export const variableLabel = (name: string): Text =>
  templateVariables.find((variable) => variable.name === name)?.label ?? sameInBoth(name);
