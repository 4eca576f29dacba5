import type { Texts } from "../../../../../core/text/Text";

export const texts = {
  nothingToShow: { zh: "无可展示的 HTML 内容", en: "This side of the card is empty" },
  guideFront: { zh: "这是正面（问题）", en: "This is the front (question)" },
  guideFrontHint: { zh: "先在脑海中主动回想答案", en: "Recall the answer in your mind first" },
  guideBack: { zh: "这是背面（答案）", en: "This is the back (answer)" },
  guideBackHint: { zh: "对比记忆后滑动或评级", en: "Swipe or rate after comparing" },
} satisfies Texts;
