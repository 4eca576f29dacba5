import type { Texts } from "../../../core/text/Text";

export const texts = {
  title: { zh: "快速操作指南", en: "Quick guide" },
  showAll: { zh: "查看全部手势", en: "Show all gestures" },
  previous: { zh: "上一步", en: "Previous" },
  next: { zh: "下一步", en: "Next" },
  start: { zh: "开始学习", en: "Start learning" },
  gotIt: { zh: "知道了", en: "Got it" },
  step: (number: number) => ({ zh: `第 ${number} 步`, en: `Step ${number}` }),

  sampleFront: { zh: "这是正面（问题）", en: "This is the front (question)" },
  sampleFrontHint: { zh: "先在脑海中主动回想答案", en: "Recall the answer in your mind first" },
  sampleBack: { zh: "这是背面（答案）", en: "This is the back (answer)" },
  sampleBackHint: { zh: "对比记忆后滑动或评级", en: "Swipe or rate after comparing" },

  frontTitle: { zh: "🎴 记忆卡片正面", en: "🎴 Card front" },
  frontHint: {
    zh: "查看题目，先在脑海中回想答案",
    en: "Read the question and recall the answer in your mind",
  },
  frontSheetTitle: { zh: "点击翻转卡片", en: "Tap to flip the card" },
  frontSheetHint: {
    zh: "点击卡片即可查看背面答案与解析",
    en: "Tap the card to see the answer and explanation on the back",
  },
  flipTitle: { zh: "再次点击翻转", en: "Tap again to flip" },
  flipHint: { zh: "再次点击翻回正面，加深记忆", en: "Tap again to flip back and reinforce memory" },
  sidewaysTitle: { zh: "左滑忘记 / 右滑记住", en: "Swipe left to forget\u00a0/ right to remember" },
  sidewaysHint: { zh: "左滑重新学习 · 右滑掌握卡片", en: "Swipe left to relearn · right to master" },
  upDownTitle: { zh: "上滑困难 / 下滑简单", en: "Swipe up for hard\u00a0/ down for easy" },
  upDownHint: { zh: "上滑缩短间隔 · 下滑延长间隔", en: "Swipe up to shorten interval · down to extend" },

  flipTask: { zh: "请点击卡片翻到背面", en: "Tap the card to flip to the back" },
  flipBackTask: { zh: "请再次点击卡片继续", en: "Tap again to continue" },
  sidewaysTask: { zh: "请左滑或者右滑继续", en: "Swipe left or right to continue" },
  upDownTask: { zh: "请上滑或者下滑继续", en: "Swipe up or down to continue" },

  tapToFlip: { zh: "点击翻转", en: "Tap to flip" },
  tapAgain: { zh: "再次点击翻转", en: "Tap to flip again" },
  forgot: { zh: "👈 没记住", en: "👈 Forgot" },
  remembered: { zh: "记住了 👉", en: "Remembered 👉" },
  hard: { zh: "👆 困难", en: "👆 Hard" },
  easy: { zh: "👇 简单", en: "👇 Easy" },

  swipeLeft: { zh: "左滑", en: "Swipe left" },
  swipeRight: { zh: "右滑", en: "Swipe right" },
  swipeUp: { zh: "上滑", en: "Swipe up" },
  swipeDown: { zh: "下滑", en: "Swipe down" },

  mastered: { zh: "掌握", en: "Mastered" },
  vague: { zh: "模糊", en: "Vague" },
  relearn: { zh: "重学", en: "Relearn" },

  tapHint: {
    zh: "在正面点击翻到背面看答案，在反面点击翻回正面。",
    en: "Tap the front to reveal the answer, tap the back to flip it front again.",
  },
  swipeSideways: { zh: "左右滑动", en: "Swipe left/right" },
  swipeSidewaysHint: {
    zh: "向左滑没记住（重学），向右滑记住了（良好/简单）。",
    en: "Swipe left if you forgot (relearn), right if you remembered (good/easy).",
  },
  swipeUpDown: { zh: "上下滑动", en: "Swipe up/down" },
  swipeUpDownHint: {
    zh: "向上滑标记困难，向下滑标记简单。",
    en: "Swipe up to mark hard, down to mark easy.",
  },
} satisfies Texts;
