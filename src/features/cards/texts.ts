import type { Texts } from "../../core/text/Text";

export const texts = {
  trackWithoutCard: { zh: "当前曲目无关联的卡片", en: "No card belongs to this track" },
  cardNotFound: { zh: "未找到卡片详情", en: "The card was not found" },
  front: { zh: "正面", en: "Front" },
  back: { zh: "背面", en: "Back" },
  trialPreview: { zh: "试学预览 · 不计进度", en: "Preview · not counted" },
  peek: { zh: "预览", en: "Peek" },
} satisfies Texts;
