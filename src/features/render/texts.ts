import type { Text, Texts } from "../../core/text/Text";

export const texts = {
  singleChoice: { zh: "单选", en: "Single Choice" },
  multipleChoice: { zh: "多选", en: "Multiple Choice" },
  imageMask: { zh: "图片遮罩", en: "Image Occlusion" },
  typeAnswer: { zh: "拼写填空", en: "Type Answer" },
  questionAndAnswer: { zh: "知识点", en: "Knowledge Point" },
  vocabulary: { zh: "词汇", en: "Vocabulary" },
  cloze: { zh: "挖空", en: "Cloze" },
  askedMask: (number: number, place: Text) => ({
    zh: `问的是图片${place.zh}的遮罩 ${number}。`,
    en: `Mask ${number} ${place.en} of the picture is the question.`,
  }),
} satisfies Texts;
