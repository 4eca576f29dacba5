import type { Texts } from "../../../../core/text/Text";

export const texts = {
  singleChoice: { zh: "单选", en: "Single choice" },
  multipleChoice: { zh: "多选", en: "Multiple choice" },
  imageMask: { zh: "图片遮罩", en: "Image mask" },
  typeAnswer: { zh: "拼写填空", en: "Type the answer" },
  questionAndAnswer: { zh: "知识点", en: "Key point" },
  cloze: { zh: "挖空", en: "Fill in the blank" },
} satisfies Texts;
