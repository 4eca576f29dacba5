import type { Text } from "../../src/core/text/Text";

/** The release notes of the newest version, shown in older ones. Replace them for each release. */
export const news: Text = {
  zh: `· 滑动评分只对眼前的这张卡片生效，手机较慢时也一样
· 导入的卡包保留各自的样式，诗词和代码不再乱行
· 数字按卡片的语言朗读，不同的声音不再同时播放
· 小屏幕配大字体时，文字和按钮也能完整显示
· 新建选择题时，会提醒你标出正确答案`,
  en: `· Swipes rate the card in front of you, also on slow phones
· Imported decks keep their own look, so poems and code keep their lines
· Numbers are read in the language of the card, and sounds no longer overlap
· Texts and buttons fit on small phones with large text
· New multiple-choice questions remind you to mark the correct answer`,
};
