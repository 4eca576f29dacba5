import type { Texts } from "../../core/text/Text";

export const texts = {
  cardGone: { zh: "这张卡片已不存在", en: "This card no longer exists" },
} satisfies Texts;
