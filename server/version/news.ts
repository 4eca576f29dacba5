import type { Text } from "../../src/core/text/Text";

/** The release notes of the newest version, shown in older ones. Replace them for each release. */
export const news: Text = {
  zh: `· 选择题和打字作答，对错判断更可靠
· AI 回答即使中途断线或关闭应用，也会送达
· 下一张卡片和各个页面打开得更快
· 手机存储已满时，也能打开应用清理空间
· 对战时，使用不同语言的朋友也能选同一个卡包`,
  en: `· Multiple-choice and typed answers are checked more reliably
· AI answers reach you even if you lose connection or close the app
· Cards and tabs open faster
· The app still opens when your phone is full, so you can free up space
· Friends who use different languages can play with the same deck`,
};
