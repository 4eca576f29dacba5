import type { Text, Texts } from "../../core/text/Text";

/** What the study logic says, and the words on a card's face and on today's goal. */
export const texts = {
  cardGone: { zh: "这张卡片已不存在", en: "This card is no longer there" },
  reviewNotSaved: ({ zh, en }: Text) => ({
    zh: `复习记录保存失败：${zh}`,
    en: `Failed to save review record: ${en}`,
  }),
  trackWithoutCard: { zh: "当前曲目无关联的卡片", en: "No card belongs to this track" },
  cardNotFound: { zh: "未找到卡片详情", en: "The card was not found" },

  front: { zh: "正面", en: "Front" },
  back: { zh: "背面", en: "Back" },
  trialPreview: { zh: "试学预览 · 不计进度", en: "Preview · not counted" },
  peek: { zh: "预览", en: "Peek" },
  statusNew: { zh: "新", en: "New" },
  statusLearning: { zh: "学", en: "Learning" },
  statusReview: { zh: "复", en: "Review" },
  statusBuried: { zh: "已埋藏", en: "Buried" },
  statusSuspended: { zh: "已暂停", en: "Suspended" },

  todaysGoal: { zh: "今日学习目标", en: "Today's Study Goal" },
  cardUnit: { zh: "张", en: "cards" },
  due: { zh: "待复习", en: "Due" },
  learning: { zh: "学习中", en: "Learning" },
  newCards: { zh: "新卡片", en: "New" },
  loadFailed: { zh: "今日卡片加载失败", en: "Failed to load today's cards" },
  tapToRetry: { zh: "点击重试", en: "Tap to retry" },
} satisfies Texts;
