import type { Texts } from "../../core/text/Text";

export const texts = {
  /** The reason follows. */
  reviewNotSaved: { zh: "复习记录保存失败：", en: "Failed to save review record: " },
  cardGone: { zh: "这张卡片已不存在", en: "This card no longer exists" },
} satisfies Texts;
