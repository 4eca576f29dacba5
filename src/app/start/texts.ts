import type { Texts } from "../../core/text/Text";

export const texts = {
  tagline: { zh: "你的高效记忆助手", en: "Your Efficient Memory Assistant" },
  slogan: { zh: "简单好记·知识有趣", en: "Catch some knowledge by the sea" },
  aiMemory: { zh: "AI 智能助记", en: "AI Memory Aid" },
  flashcardLibrary: { zh: "闪卡研习库", en: "Flashcard Library" },
  skipVideo: { zh: "跳过", en: "Skip" },
  startLearning: { zh: "开始学习", en: "Dive into the Knowledge Sea" },
  pleaseAgree: {
    zh: "请先阅读并同意用户协议和隐私政策",
    en: "Please read and accept the Terms of Service and the Privacy Policy first",
  },

  // For browsers that delete a page's data
  homeScreenTitle: { zh: "请把应用添加到主屏幕", en: "Add the app to your home screen" },
  homeScreenReason: {
    zh: "网页如果七天没有打开，这部手机会删除它保存的数据，包括你的卡片。主屏幕上的应用不受影响，但里面一开始是空的：请先添加，再制作卡片。",
    en: "If you don't visit for seven days, this phone deletes what web pages have saved, including your cards. Apps on the home screen are safe, but they start out empty, so add the app before you make any cards.",
  },
  dockTitle: { zh: "请把应用添加到程序坞", en: "Add the app to your Dock" },
  dockReason: {
    zh: "网页如果七天没有打开，Safari 会删除它保存的数据，包括你的卡片。程序坞中的应用不受影响，但里面一开始是空的：请先添加，再制作卡片。",
    en: "If you don't visit for seven days, Safari deletes what web pages have saved, including your cards. Apps in the Dock are safe, but they start out empty, so add the app before you make any cards.",
  },
  tapShare: { zh: "点击浏览器的「分享」", en: "Tap the browser's Share button" },
  addToHomeScreen: { zh: "选择「添加到主屏幕」", en: 'Choose "Add to Home Screen"' },
  addToDock: { zh: "在「文件」菜单中选择「添加到程序坞」", en: 'In the File menu, choose "Add to Dock"' },
  gotIt: { zh: "知道了", en: "Got it" },
  openFromThere: { zh: "以后从那里打开", en: "From now on, open the app from there" },
} satisfies Texts;
