import type { ReactNode } from "react";
import ReversedIcon from "~icons/material-symbols/autorenew-rounded";
import OptionalIcon from "~icons/material-symbols/checklist-rounded";
import MaskIcon from "~icons/material-symbols/content-cut-rounded";
import PictureIcon from "~icons/material-symbols/image-outline-rounded";
import TypeIcon from "~icons/material-symbols/keyboard-outline-rounded";
import BasicIcon from "~icons/material-symbols/note-stack-outline-rounded";
import ChoiceIcon from "~icons/material-symbols/radio-button-checked";
import { type AnkiNotetype, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { isCloze, isImageOcclusion, isReversed } from "../../core/db/notetypes/notetypeKinds";
import type { Text } from "../../core/text/Text";

/** The texts, icon and colour for a kind of note type. */
export interface CardTypePreset {
  readonly title: Text;
  readonly subtitle: Text;
  /** What learners use it for. */
  readonly useCases: Text;
  readonly icon: ReactNode;
  readonly accent: string;
}

const basic: CardTypePreset = {
  title: { zh: "基础问答", en: "Q&A" },
  subtitle: { zh: "正面提问，背面解答", en: "Front question, back answer" },
  useCases: { zh: "背单词、记概念、通用复习", en: "Memorize words, concepts, general review" },
  icon: <BasicIcon />,
  accent: "#4f6ef7",
};

const presets: Readonly<Record<number, CardTypePreset>> = {
  [StockKind.typeAnswer]: {
    title: { zh: "打字输入", en: "Q&A (type in answer)" },
    subtitle: { zh: "听音拼写/打字复习", en: "Type answer / spelling review" },
    useCases: { zh: "练拼写、默写、外语听写", en: "Spelling, dictation, listening practice" },
    icon: <TypeIcon />,
    accent: "#f59e0b",
  },
  [StockKind.cloze]: {
    title: { zh: "文字遮罩", en: "Text Mask" },
    subtitle: { zh: "遮罩回忆模式", en: "Mask recall mode" },
    useCases: { zh: "背法条、古文、填空题备考", en: "Rules, classical texts, cloze exam prep" },
    icon: <MaskIcon />,
    accent: "#8b5cf6",
  },
  [StockKind.optionalReversed]: {
    title: { zh: "可选双向", en: "Q&A (optional reversed)" },
    subtitle: { zh: "按需生成双向卡片", en: "Generate reverse card on condition" },
    useCases: { zh: "按需反向，灵活控制", en: "Reverse on demand with flexibility" },
    icon: <OptionalIcon />,
    accent: "#22c55e",
  },
  [StockKind.reversed]: {
    title: { zh: "正反双向", en: "Q&A (and reversed)" },
    subtitle: { zh: "自动生成双向卡片", en: "Auto generate two-way cards" },
    useCases: { zh: "单词/概念双向巩固", en: "Two-way reinforcement for words and concepts" },
    icon: <ReversedIcon />,
    accent: "#0ea5e9",
  },
  [StockKind.imageOcclusion]: {
    title: { zh: "图片遮罩", en: "Image Mask" },
    subtitle: { zh: "图片遮罩标注", en: "Image mask annotation" },
    useCases: { zh: "解剖图、地图、地理标注", en: "Anatomy charts, maps, geography labels" },
    icon: <PictureIcon />,
    accent: "#ec4899",
  },
  [StockKind.choice]: {
    title: { zh: "选择题", en: "Choice" },
    subtitle: { zh: "单项/多项选项答题", en: "Single or multiple choice questions" },
    useCases: { zh: "刷题备考、模拟考试", en: "Exam drilling and mock tests" },
    icon: <ChoiceIcon />,
    accent: "#10b981",
  },
  [StockKind.typeToCompare]: {
    title: { zh: "打字比对", en: "Type-to-compare" },
    subtitle: { zh: "输入比对模式", en: "Input compare mode" },
    useCases: { zh: "填空+打字默写，双保险", en: "Cloze plus typing for double reinforcement" },
    icon: <TypeIcon />,
    accent: "#6366f1",
  },
};

export const cardTypePresetFor = (kind: number): CardTypePreset => presets[kind] ?? basic;

/** Returns the best preset for a note type, even if it has no kind. */
export function presetOfNotetype(notetype: AnkiNotetype): CardTypePreset {
  if (isImageOcclusion(notetype)) return cardTypePresetFor(StockKind.imageOcclusion);
  if (notetype.originalStockKind > 0) return cardTypePresetFor(notetype.originalStockKind);
  if (isCloze(notetype)) return cardTypePresetFor(StockKind.cloze);
  return cardTypePresetFor(isReversed(notetype) ? StockKind.reversed : StockKind.basic);
}
