import type { Texts } from "../../../core/text/Text";

export const texts = {
  thinking: { zh: "思考间隔中...", en: "Time to think..." },
  readingFront: { zh: "正面 · 正在朗读", en: "Front · Reading" },
  question: { zh: "正面 · 题目", en: "Front · Question" },
  answering: { zh: "背面 · 正在解答", en: "Back · Answering" },
  answer: { zh: "背面 · 解答", en: "Back · Answer" },
  noBack: { zh: "（暂无背面内容）", en: "(Nothing on the back)" },
  readingTheFront: { zh: "正在朗读卡片正面", en: "Reading the front of the card" },
  play: { zh: "播放", en: "Play" },
  pause: { zh: "暂停", en: "Pause" },
} satisfies Texts;
