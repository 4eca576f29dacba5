import type { Texts } from "../../core/text/Text";

/** Texts for when the app cannot start. This module must not import anything that may fail itself. */
export const startTexts = {
  openElsewhere: { zh: "应用已在别处打开", en: "The app is open elsewhere" },
  openElsewhereBody: {
    zh: "请到那个窗口继续学习，或将其关闭，这里会自动接着打开。",
    en: "Keep studying in that window, or close it and this one takes over.",
  },
  secureContext: { zh: "请通过 https 打开", en: "Please open this page over https" },
  secureContextBody: {
    zh: "浏览器只允许 https 页面（或本机的 localhost）保存学习数据。请改用以 https:// 开头的地址。",
    en: "Browsers only let a page save your cards over https (or on localhost). Use the address that starts with https://.",
  },
  storage: { zh: "此浏览器无法保存学习数据", en: "This browser can't save your cards" },
  storageBody: {
    zh: "请退出无痕模式，或使用新版的 Chrome、Edge、Firefox 或 Safari 打开。",
    en: "Leave private browsing, or open the app in a current Chrome, Edge, Firefox or Safari.",
  },
  outdated: { zh: "浏览器版本过旧", en: "This browser is too old" },
  outdatedBody: {
    zh: "请更新浏览器或手机系统，再打开本应用。",
    en: "Update your browser or phone, then open the app again.",
  },
  failed: { zh: "启动失败", en: "The app could not start" },
  failedBody: {
    zh: "你的学习数据没有改动。",
    en: "Your cards and your progress have not been changed.",
  },
  full: { zh: "手机存储空间已满", en: "Your phone's storage is full" },
  fullBody: {
    zh: "请清理一些空间，然后重试。你的学习数据没有改动。",
    en: "Free up some space, then try again. Your cards and your progress have not been changed.",
  },
  damaged: { zh: "学习数据无法打开", en: "Your cards cannot be opened" },
  damagedBody: {
    zh: "数据文件保持原样，没有任何改动。请重试；若仍无法打开，请重新启动手机后再试。",
    en: "The file has not been changed. Try again. If that doesn't help, restart your phone and try once more.",
  },
  partlyDamaged: { zh: "部分学习数据已损坏", en: "Some of your cards are damaged" },
  partlyDamagedBody: {
    zh: "有些内容无法读取。请重试；若没有帮助，请重新启动手机后再试。若仍然不行，可以保留其余内容：只会丢失无法读取的部分。",
    en: "Some of them can't be read. Try again, or restart your phone and try once more. If that doesn't help, keep the rest: you'll only lose what can't be read.",
  },
  keepTheRest: { zh: "保留其余内容", en: "Keep the Rest" },
  lostDeck: { zh: "卡包", en: "Deck" },
  startOver: { zh: "重新开始", en: "Start Over" },
  reallyStartOver: {
    zh: "应用将从空白开始，原来的卡片和学习进度不再显示。损坏的文件仍保留在这台手机上。",
    en: "The app will start empty, without your cards and progress. The damaged file stays on this phone.",
  },
  stopped: { zh: "应用出错了", en: "Something went wrong" },
  stoppedBody: {
    zh: "已保存的学习数据不受影响，请重新打开。",
    en: "Everything you saved is safe. Please open the app again.",
  },
} satisfies Texts;
