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

/** What a card can show beside the texts of its note. */
export interface TemplateSystemVariable {
  readonly name: string;
  readonly label: Text;
  readonly description: Text;
  readonly icon: ReactNode;
}

export const templateVariables: readonly TemplateSystemVariable[] = [
  {
    name: "FrontSide",
    label: { zh: "正面渲染结果", en: "The front" },
    description: { zh: "正面渲染 HTML (仅背面)", en: "All that the front shows" },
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
    label: { zh: "笔记类型名称", en: "Note type" },
    description: { zh: "笔记类型名称", en: "Its name" },
    icon: <LayersIcon />,
  },
  {
    name: "Deck",
    label: { zh: "卡包完整名称", en: "Full deck name" },
    description: { zh: "完整卡包名称", en: "With the decks above" },
    icon: <FolderIcon />,
  },
  {
    name: "Subdeck",
    label: { zh: "子卡包名称", en: "Subdeck name" },
    description: { zh: "最末级子卡包", en: "The last part only" },
    icon: <TreeIcon />,
  },
  {
    name: "Card",
    label: { zh: "模板名称", en: "Template name" },
    description: { zh: "模板名称", en: "Of this card" },
    icon: <CardIcon />,
  },
  {
    name: "CardFlag",
    label: { zh: "卡片标志", en: "Card flag" },
    description: { zh: "卡片颜色标记", en: "Its colour mark" },
    icon: <FlagIcon />,
  },
];

/** Pieces that many cards have, ready to insert. */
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
      en: "Words of your own, to write where they stand",
    },
    text: { zh: "文本", en: "Text" },
    icon: <TextIcon />,
  },
  {
    key: "divider",
    title: { zh: "正反面分界线", en: "Answer divider" },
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
