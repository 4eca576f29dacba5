import type { Texts } from "../../core/text/Text";

const cards = (count: number) => ({ zh: `${count} 张`, en: count === 1 ? "1 card" : `${count} cards` });

export const texts = {
  cards,
  learningSettings: { zh: "学习设置", en: "Learning Settings" },
  studyReminder: { zh: "学习提醒", en: "Study Reminder" },
  reminderBody: {
    zh: "今天还有待复习的卡片，保持连续学习习惯吧！",
    en: "Cards are waiting for you today. Keep your streak going!",
  },
  everyDayAt: (time: string) => ({ zh: `每天 ${time}`, en: `Every day at ${time}` }),
  reminderImpossible: {
    zh: "应用关闭时，此浏览器无法提醒你",
    en: "This browser cannot remind you while the app is closed",
  },
  reminderNotAllowed: {
    zh: "未获得通知权限，无法开启学习提醒，请在系统设置中允许通知",
    en: "Notifications are not allowed, so the reminder stays off. Allow them in the system's settings.",
  },
  reminderFailed: {
    zh: "设备没有接受学习提醒，提醒已关闭",
    en: "The device did not take the reminder, so it is off",
  },
  reminderTime: { zh: "提醒时间", en: "Time" },
  dailyNewLimit: { zh: "每日新卡上限", en: "Daily New Cards Limit" },
  dailyReviewLimit: { zh: "全局每日复习上限", en: "Daily Review Limit" },
  reviewOrder: { zh: "复习顺序", en: "Review Order" },
  randomized: { zh: "随机打乱", en: "Randomized" },
  switchReviewOrder: { zh: "切换复习顺序", en: "Switch review order" },
  interaction: { zh: "操作与交互", en: "Interaction & Controls" },
  interactionMode: { zh: "操作模式", en: "Interaction Mode" },
  swipeDetail: { zh: "滑动切换/评分", en: "Swipe to rate / navigate" },
  tapDetail: { zh: "点击按钮评分", en: "Tap buttons to rate" },
  swipe: { zh: "滑动", en: "Swipe" },
  tap: { zh: "点击", en: "Tap" },
  selectInteractionMode: { zh: "选择操作模式", en: "Select Interaction Mode" },
  swipeExplained: {
    zh: "通过向左/向右滑动卡片完成评分与记忆切换",
    en: "Swipe cards left or right to grade and advance",
  },
  tapExplained: {
    zh: "直接点击底部对应评分按钮完成记忆切换",
    en: "Tap bottom action buttons directly to rate and advance",
  },
  reviewTimer: { zh: "答题倒计时", en: "Review Timer" },
  reviewTimerDetail: { zh: "单张卡片答题限时", en: "Time limit per card" },
  off: { zh: "无", en: "Off" },
  custom: { zh: "自定义", en: "Custom" },
  seconds: (seconds: number) => ({ zh: `${seconds}s`, en: `${seconds}s` }),
  customTimer: { zh: "自定义倒计时", en: "Custom Timer" },
  customTimerDetail: {
    zh: "设置每张卡片答题限时时长 (1-120 秒)",
    en: "Set time limit per card (1-120 seconds)",
  },
  enterSeconds: { zh: "请输入秒数", en: "Enter seconds" },
  invalidSeconds: {
    zh: "请输入 1-120 之间的有效秒数",
    en: "Please enter a valid duration between 1-120 seconds",
  },
  languageAndVoice: { zh: "语言与语音", en: "Language & Voice" },
  language: { zh: "语言", en: "Language" },
  languageOfSystem: { zh: "跟随系统设置自动匹配", en: "Matches system language automatically" },
  languageChosen: { zh: "已自定义界面语言", en: "Custom interface language applied" },
  systemDefault: { zh: "跟随系统", en: "System Default" },
  systemDefaultDetail: {
    zh: "根据系统设置自动切换",
    en: "Switches automatically based on system settings",
  },
  selectLanguage: { zh: "选择语言 / Select Language", en: "Select Language / 选择语言" },
  simplifiedChinese: { zh: "简体中文", en: "简体中文" },
  simplifiedChineseDetail: { zh: "Chinese Simplified", en: "Chinese Simplified" },
  english: { zh: "English", en: "English" },
  englishDetail: { zh: "English (United States)", en: "English (United States)" },
  textToSpeech: { zh: "文本朗读", en: "Text to Speech" },
  textToSpeechDetail: { zh: "文字转语音", en: "Text to Audio" },
  noOnlineVoices: { zh: "暂无可用在线发音人", en: "No online voices available" },
} satisfies Texts;
