import type { Text } from "../../src/core/text/Text";

/** What the newest version brings, as the app tells it to whoever has an older one. Written anew for each. */
export const news: Text = {
  zh: `· 导入的卡片更接近作者设计的样子
· 打字作答不再挑剔标点和全角半角
· 快速点一下只会翻卡，不会误评分
· 文档和自己写的文字可以一起制卡
· 数据损坏时，其余的卡片可以继续学`,
  en: `· Imported cards look more like their authors made them
· Typed answers are right with any keyboard's signs
· A quick tap turns a card, and never rates it
· Make cards from a document and your own text together
· If your cards are ever damaged, go on with the rest`,
};
