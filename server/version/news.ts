import type { Text } from "../../src/core/text/Text";

/** What the newest version brings, as the app tells it to whoever has an older one. Written anew for each. */
export const news: Text = {
  zh: `· 考试倒计时：按考试日期安排复习
· 长卡片可以放心滑动，不会误评分
· 导入的卡片保留作者的字号和颜色
· 每个卡包都有自己的图标，一眼就能认出
· AI 讲解和出题更可靠，关掉应用也不会丢`,
  en: `· A countdown to your exam, with your reviews planned before it
· Long cards scroll without being rated by accident
· Imported cards keep their author's sizes and colors
· Every deck has a picture of its own, so you know it at a glance
· AI answers are more reliable, and still there after you close the app`,
};
