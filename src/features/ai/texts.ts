import type { Texts } from "../../core/text/Text";

/** Texts that all AI features share. */
export const texts = {
  noAi: {
    zh: "此服务器没有 AI，其他功能不受影响。",
    en: "This server has no AI. Everything else works as usual.",
  },
  loginRequired: { zh: "需要登录", en: "Login Required" },
  goToLogin: { zh: "去登录", en: "Go to Login" },
  aiCards: { zh: "AI 智能制卡", en: "AI Smart Cards" },
  cardsNeedLogin: {
    zh: "使用 AI 智能制卡需要先登录账号，是否前往登录？",
    en: "Using AI Smart Card Generation requires logging in first. Go to login now?",
  },
  failed: { zh: "生成失败，请稍后重试", en: "Generation failed. Please try again later." },
  unknownError: { zh: "AI 生成异常", en: "Something went wrong with the AI. Please try again." },
  noAnswer: {
    zh: "AI 没有给出内容，请重试。未扣除宝石。",
    en: "The AI didn't answer. You weren't charged any gems. Please try again.",
  },
  writing: { zh: "AI 正在生成...", en: "AI is generating..." },
  answered: { zh: "AI 的回答已写好", en: "Your AI answer is ready" },
  brokenOff: {
    zh: "连接中断。重试会取回同一份内容，不会重复扣除宝石。",
    en: "The connection was lost. Try again to get the same answer. You won't be charged twice.",
  },
  energyGone: { zh: "AI 能量不足", en: "Insufficient AI Energy" },
  gotIt: { zh: "我知道了", en: "Got It" },
  price: (gems: number) => ({ zh: `${gems} 颗宝石`, en: gems === 1 ? "1 gem" : `${gems} gems` }),
} satisfies Texts;
