import type { Texts } from "../../core/text/Text";

export const goalTexts = {
  todaysGoal: { zh: "今日学习目标", en: "Today's Study Goal" },
  cardUnit: { zh: "张", en: "cards" },
  due: { zh: "待复习", en: "Due" },
  learning: { zh: "学习中", en: "Learning" },
  newCards: { zh: "新卡片", en: "New" },
  loadFailed: { zh: "今日卡片加载失败", en: "Failed to load today's cards" },
  tapToRetry: { zh: "点击重试", en: "Tap to retry" },
} satisfies Texts;
