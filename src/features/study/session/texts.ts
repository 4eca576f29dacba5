import type { Texts } from "../../../core/text/Text";

export const texts = {
  tagged: {
    zh: "这张卡片忘了很多次，已加上标签 leech。换一种写法也许更好记。",
    en: 'You have forgotten this card many times, so it is now tagged "leech". Try wording it another way.',
  },
  suspended: {
    zh: "这张卡片忘了很多次，已暂停学习。可以在卡片页恢复。",
    en: "You have forgotten this card many times, so it is now paused. You can resume it on its own page.",
  },
} satisfies Texts;
