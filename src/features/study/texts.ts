import type { Text, Texts } from "../../core/text/Text";

/** What the study logic itself says. */
export const texts = {
  cardGone: { zh: "这张卡片已不存在", en: "This card is no longer there" },
  reviewNotSaved: ({ zh, en }: Text) => ({
    zh: `复习记录保存失败：${zh}`,
    en: `Failed to save review record: ${en}`,
  }),
  trackWithoutCard: { zh: "当前曲目无关联的卡片", en: "No card belongs to this track" },
  cardNotFound: { zh: "未找到卡片详情", en: "The card was not found" },
} satisfies Texts;
