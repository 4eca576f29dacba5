import type { Text } from "../../src/core/text/Text";

/** What the newest version brings, as the app tells it to whoever has an older one. Written anew for each. */
export const news: Text = {
  zh: `· AI 讲解：学习时一键解释、举例、出题
· AI 制卡：从文字、照片或整本文档生成卡片
· 知识对战：和其他学习者或 AI 比一比
· 语音听写：用说的写卡片
· 每日提醒：应用关闭时也能收到`,
  en: `· AI beside your cards: explanations, examples, and questions to test yourself
· Cards made by AI, from a text, a photo or a whole document
· Quiz games against other learners or the AI
· Dictation: say your cards instead of typing them
· A daily reminder that also arrives while the app is closed`,
};
