import type { Texts } from "../../core/text/Text";

export const texts = {
  tagline: { zh: "你的高效记忆助手", en: "Your Efficient Memory Assistant" },
  slogan: { zh: "简单好记·知识有趣", en: "Catch some knowledge by the sea" },
  flashcardLibrary: { zh: "闪卡研习库", en: "Flashcard library" },
  skipVideo: { zh: "跳过", en: "Skip" },
  startLearning: { zh: "开始学习", en: "Dive into the Knowledge Sea" },
  pleaseAgree: {
    zh: "请先阅读并同意用户协议和隐私政策",
    en: "Please read and accept the Terms of Service and the Privacy Policy first",
  },
} satisfies Texts;
