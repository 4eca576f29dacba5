import type { Text, Texts } from "../../../core/text/Text";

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

  title: { zh: "语音朗读", en: "Listen" },
  cardReading: { zh: "卡片朗读", en: "Cards read aloud" },
  exit: { zh: "退出播放", en: "Stop listening" },
  voiceSettings: { zh: "语音与发音人设置", en: "Voice settings" },
  cardDetail: { zh: "查看卡片详情", en: "Show the card" },
  nothingToPlay: { zh: "当前暂无待播放卡片", en: "No cards to listen to" },
  previousCard: { zh: "上一张卡片", en: "Previous card" },
  nextCard: { zh: "下一张卡片", en: "Next card" },
  position: { zh: "播放进度", en: "Position" },
  cardOf: ({ place, count }: { place: number; count: number }) => ({
    zh: `第 ${place} 张，共 ${count} 张`,
    en: `Card ${place} of ${count}`,
  }),
  sequence: { zh: "顺序播放", en: "Play in order" },
  loopAll: { zh: "列表循环", en: "Repeat all" },
  loopOne: { zh: "单曲循环", en: "Repeat one card" },
  shuffle: { zh: "随机播放", en: "Shuffle" },
  switchedTo: (mode: Text) => ({ zh: `已切换为：${mode.zh}`, en: `Now: ${mode.en}` }),
  playlist: { zh: "播放列表", en: "Playlist" },
  cardNumber: (id: number) => ({ zh: `卡片 #${id}`, en: `Card #${id}` }),
  openPlayer: { zh: "打开播放器", en: "Open the player" },
  gemNeeded: {
    zh: "在线高音质语音需 1 钻石，当前钻石不足",
    en: "The online voice costs 1 gem for a card, and you have none left",
  },
  nothingSounds: {
    zh: "没有可以朗读的内容，或语音暂不可用",
    en: "Nothing could be heard: these cards are silent, or no voice is available now",
  },
} satisfies Texts;
