import type { Texts } from "../../core/text/Text";

export const texts = {
  star: { zh: "收藏", en: "Star" },
  trialPreview: { zh: "试学预览 · 不计进度", en: "Preview · not counted" },
  picture: { zh: "图片", en: "picture" },
  blank: (hint: string) => ({
    zh: hint ? `空格（提示：${hint}）` : "空格",
    en: hint ? `blank (hint: ${hint})` : "blank",
  }),
} satisfies Texts;
