import type { Texts } from "../../core/text/Text";

export const texts = {
  wordSplit: { zh: "大爆炸选词", en: "Big Bang Split" },
  wordSplitHint: { zh: "点选或滑动选词", en: "Tap words, or slide over them" },
  selectedWords: (count: number, total: number) => ({
    zh: `已选 ${count}/${total}`,
    en: `Selected ${count}/${total}`,
  }),
  selectAll: { zh: "全选", en: "Select All" },
  invert: { zh: "反选", en: "Invert" },
  clear: { zh: "清空", en: "Clear" },
  done: (count: number) => ({
    zh: count > 0 ? `完成 (${count})` : "完成",
    en: count > 0 ? `Done (${count})` : "Done",
  }),
} satisfies Texts;
