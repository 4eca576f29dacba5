import type { Texts } from "../../core/text/Text";

export const texts = {
  singleChoice: { zh: "单选", en: "Single Choice" },
  multipleChoice: { zh: "多选", en: "Multiple Choice" },
  imageMask: { zh: "图片遮罩", en: "Image Occlusion" },
  typeAnswer: { zh: "拼写填空", en: "Type Answer" },
  questionAndAnswer: { zh: "知识点", en: "Knowledge Point" },
  vocabulary: { zh: "词汇", en: "Vocabulary" },
  cloze: { zh: "挖空", en: "Cloze" },
} satisfies Texts;
