import type { ReactNode } from "react";
import CustomIcon from "~icons/material-symbols/dashboard-customize-outline-rounded";
import QuestionIcon from "~icons/material-symbols/note-stack-outline-rounded";
import ChoiceIcon from "~icons/material-symbols/radio-button-checked";
import OcclusionIcon from "~icons/material-symbols/visibility-off-outline-rounded";
import type { AnkiNotetype } from "../../core/db/notetypes/AnkiNotetype";
import {
  isBasic,
  isChoice,
  isCloze,
  isImageOcclusion,
  isOptionalReversed,
  isReversed,
} from "../../core/db/notetypes/notetypeKinds";
import type { Text } from "../../core/text/Text";
import { stockKindsForCategory } from "./stockKindsForCategory";

/** A category of note types as learners see it. `word` identifies it in filters. */
export interface NotetypeCategory {
  readonly word: "basic" | "choice" | "occlusion" | "custom";
  readonly label: Text;
  readonly icon: ReactNode;
  readonly colour: string;
}

const qa: NotetypeCategory = {
  word: "basic",
  label: { zh: "问答", en: "Q&A" },
  icon: <QuestionIcon />,
  colour: "light-dark(#4f46e5, #818cf8)",
};
const choice: NotetypeCategory = {
  word: "choice",
  label: { zh: "选择", en: "Choice" },
  icon: <ChoiceIcon />,
  colour: "light-dark(#059669, #34d399)",
};
const occlusion: NotetypeCategory = {
  word: "occlusion",
  label: { zh: "遮罩", en: "Occlusion" },
  icon: <OcclusionIcon />,
  colour: "light-dark(#7c3aed, #a78bfa)",
};
const custom: NotetypeCategory = {
  word: "custom",
  label: { zh: "自定义", en: "Custom" },
  icon: <CustomIcon />,
  colour: "light-dark(#d97706, #fbbf24)",
};

export const notetypeCategories = [qa, choice, occlusion, custom] as const;

export function notetypeCategoryOf(notetype: AnkiNotetype): NotetypeCategory {
  if (!notetype.preventDeletion && notetype.flds.length > 2 && !isChoice(notetype)) return custom;
  const ofKind = notetypeCategories.find(({ word }) =>
    stockKindsForCategory(word).includes(notetype.originalStockKind),
  );
  if (ofKind) return ofKind;
  if (isCloze(notetype) || isImageOcclusion(notetype)) return occlusion;
  if (isChoice(notetype)) return choice;
  return [isBasic, isReversed, isOptionalReversed].some((test) => test(notetype)) ? qa : custom;
}

/** Whether a note type is in the category. Without one, all are. */
export const isInCategory = (word: NotetypeCategory["word"] | undefined, notetype: AnkiNotetype): boolean =>
  !word || stockKindsForCategory(word).includes(notetype.originalStockKind);
