import type { Texts } from "../../core/text/Text";

export const texts = {
  trialPreview: { zh: "试学预览 · 不计进度", en: "Preview · not counted" },
  peek: { zh: "预览", en: "Peek" },
  blank: (hint: string) => ({
    zh: hint ? `空格（提示：${hint}）` : "空格",
    en: hint ? `blank (hint: ${hint})` : "blank",
  }),
} satisfies Texts;
