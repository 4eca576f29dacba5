import type { Texts } from "../core/text/Text";

const cards = (count: number) => ({ zh: `${count} 张`, en: count === 1 ? "1 card" : `${count} cards` });

/** Start, home, me and settings. */
export const texts = {
  productName: { zh: "青禾卡", en: "Quorvale" },
  tagline: { zh: "你的高效记忆助手", en: "Your Efficient Memory Assistant" },
  cards,

  // Start page
  slogan: { zh: "简单好记·知识有趣", en: "Catch some knowledge by the sea" },
  flashcardLibrary: { zh: "闪卡研习库", en: "Flashcard library" },
  skipVideo: { zh: "跳过", en: "Skip" },
  startLearning: { zh: "开始学习", en: "Dive into the Knowledge Sea" },
  pleaseAgree: {
    zh: "请先阅读并同意用户协议和隐私政策",
    en: "Please read and accept the Terms of Service and the Privacy Policy first",
  },

  // Agreement. The places in <> become links.
  agreement: { zh: "同意 <terms> 和 <privacy>", en: "I agree to the <terms> and the <privacy>" },
  termsOfService: { zh: "用户协议", en: "Terms of Service" },
  privacyPolicy: { zh: "隐私政策", en: "Privacy Policy" },
  thirdParty: { zh: "第三方SDK目录", en: "Third-Party SDKs" },
  termsAndPrivacy: { zh: "服务协议与隐私", en: "Terms & Privacy" },
  understood: { zh: "我已了解", en: "Got it" },

  // Home
  goodMorning: { zh: "早上好", en: "Good morning" },
  goodAfternoon: { zh: "下午好", en: "Good afternoon" },
  goodEvening: { zh: "晚上好", en: "Good evening" },
  streak: (days: number) => ({
    zh: `连续打卡 ${days} 天`,
    en: days === 1 ? "Streak 1 Day" : `Streak ${days} Days`,
  }),
  thisWeek: { zh: "本周学习", en: "Weekly Activity" },
  weekGoal: (days: number) => ({ zh: `达标 ${days}/7`, en: `Goal ${days}/7` }),
  today: { zh: "今日", en: "Today" },
  now: { zh: "今", en: "Now" },
  weekdays: (weekday: number) => ({
    zh: `周${"一二三四五六日"[weekday]}`,
    en: ["Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"][weekday] ?? "",
  }),
  dayCompleted: { zh: "已学习", en: "studied" },
  dayInProgress: { zh: "今天还没有学习", en: "not studied yet" },
  dayMissed: { zh: "未学习", en: "not studied" },
  dayUpcoming: { zh: "还没到", en: "still to come" },
  todaysTasks: { zh: "今日卡包任务", en: "Today's Deck Tasks" },
  all: { zh: "全部", en: "All" },
  doneOf: (done: number, target: number) => ({ zh: `${done}/${target} 张`, en: `${done}/${target} cards` }),
  completed: { zh: "已达成", en: "Completed" },
  due: (count: number) => ({ zh: `待复习 ${count}`, en: `Due ${count}` }),
  newCards: (count: number) => ({ zh: `新卡 ${count}`, en: `${count} new` }),
  inProgress: { zh: "正在进阶", en: "In Progress" },
  learned: (mastered: number, total: number) => ({
    zh: `已学 ${mastered}/${total} 张`,
    en: `Learned ${mastered}/${total} cards`,
  }),
  courseGoesOn: { zh: "进行中", en: "In Progress" },
  courseDue: (count: number) => ({ zh: `待复习 ${count} 张`, en: `${count} due` }),
  continue: { zh: "继续", en: "Continue" },
  review: { zh: "复习", en: "Review" },
  noCardsYet: { zh: "从第一个卡包开始", en: "Begin with your first deck" },
  noCardsYetBody: {
    zh: "导入已有的卡包，或者自己新建卡包和卡片。每天该学什么，会显示在这里。",
    en: "Import a deck that you have, or make your own. What to study each day then stands here.",
  },
  importDeck: { zh: "导入卡包", en: "Import a deck" },
  newDeck: { zh: "新建卡包", en: "New deck" },

  // Me
  settings: { zh: "设置", en: "Settings" },
  totalCards: { zh: "总卡数", en: "Total Cards" },
  streakDays: { zh: "连续天数", en: "Streak" },
  studyHours: { zh: "累计学习", en: "Study Time" },
  hours: (hours: string) => ({ zh: `${hours} 小时`, en: `${hours} h` }),
  dataManagement: { zh: "数据管理", en: "Data Management" },
  noteTypes: { zh: "类型", en: "Types" },
  templates: { zh: "模板", en: "Templates" },
  notes: { zh: "笔记", en: "Notes" },
  prompts: { zh: "提示", en: "Prompts" },
  themeMode: { zh: "主题模式", en: "Theme Mode" },
  light: { zh: "浅色", en: "Light" },
  dark: { zh: "深色", en: "Dark" },
  natural: { zh: "自然", en: "Natural" },
  system: { zh: "跟随系统", en: "System" },
  fontSize: { zh: "字体大小", en: "Font Size" },
  small: { zh: "小", en: "Small" },
  standard: { zh: "标准", en: "Standard" },
  large: { zh: "大", en: "Large" },
  extraLarge: { zh: "特大", en: "XL" },
  extensions: { zh: "扩展与数据", en: "Extensions & Data" },
  importPackage: { zh: "卡包导入", en: "Import Deck Package" },
  importPackageDetail: { zh: "导入/导出牌组与笔记数据", en: "Import and export decks and note data" },
  help: { zh: "帮助", en: "Help" },
  feedback: { zh: "反馈与举报", en: "Feedback & Report" },
  agreements: { zh: "协议", en: "Agreement" },
  notice: (year: number, name: string, version: string) => ({
    zh: `© ${year} ${name} v${version}`,
    en: `© ${year} ${name} v${version}`,
  }),
  environment: { zh: "当前环境与签名配置", en: "Environment and signing" },
  copySettings: { zh: "复制配置", en: "Copy" },
  close: { zh: "关闭", en: "Close" },
  settingsCopied: { zh: "配置信息已复制", en: "Copied" },
  copyFailed: {
    zh: "无法复制，请长按文字手动复制",
    en: "Copying was refused: hold the text to copy it by hand",
  },
} satisfies Texts;
