import type { Text, Texts } from "../../../core/text/Text";

export const texts = {
  edit: { zh: "编辑卡片", en: "Edit Card" },
  listen: { zh: "随身听", en: "Audio Playback" },
  listening: { zh: "随身听(播放中)", en: "Audio Playing" },
  more: { zh: "更多", en: "More" },
  cardTools: { zh: "卡片设置与工具", en: "Card Tools" },
  deckOptions: { zh: "卡包设置", en: "Deck Settings" },
  beautify: { zh: "AI 模板美化增强", en: "AI Template Beautify" },
  beautifyDetail: { zh: "一键润色模板排版与卡片视觉呈现", en: "A new look for all cards of this kind" },
  progress: { zh: "学习进度", en: "Progress" },
  trial: { zh: "试学", en: "Trial" },
  defaultDeck: { zh: "默认卡包", en: "Default Deck" },
  allDecks: { zh: "今日学习", en: "Today's cards" },
  secondsThinking: (seconds: number) => ({ zh: `已思考 ${seconds} 秒`, en: `${seconds} s` }),
  secondsLeft: (seconds: number) => ({ zh: `还剩 ${seconds} 秒`, en: `${seconds} s left` }),

  previous: { zh: "上一个", en: "Previous" },
  next: { zh: "下一个", en: "Next" },
  showAnswer: { zh: "看解析", en: "Show Answer" },
  showQuestion: { zh: "看题目", en: "Show Question" },
  checkAnswer: { zh: "核对答案", en: "Check Answer" },
  yourAnswer: { zh: "输入你的答案", en: "Type your answer" },
  answerToBlank: (number: number) => ({ zh: `第 ${number} 空`, en: `Blank ${number}` }),
  pleaseEnterAnswer: { zh: "请输入你的答案", en: "Please enter your answer" },
  right: { zh: "回答正确。", en: "Correct." },
  wrong: { zh: "回答错误。", en: "Wrong." },
  dontKnow: { zh: "不知道", en: "I don't know" },
  rated: ({ zh, en }: Text) => ({ zh: `已评为「${zh}」`, en: `You rated it ${en}` }),
  howItWorks: { zh: "滑动卡片也能评分，看看怎么做", en: "You can also swipe cards to rate them. See how" },
  hideGuide: { zh: "不再提示", en: "Don't show this again" },
  forgot: { zh: "忘记了", en: "Forgot" },
  remembered: { zh: "记住了", en: "Remembered" },
  moreRatings: { zh: "更多评分", en: "More ratings" },
  fanHard: { zh: "生疏", en: "Shaky" },
  fanGood: { zh: "熟悉", en: "Familiar" },
  fanEasy: { zh: "精通", en: "Mastered" },

  todayDone: { zh: "今日学习已完成 🎉", en: "All done for today" },
  seeYouTomorrow: { zh: "感谢你的坚持，明天继续加油！", en: "Great effort - see you tomorrow!" },
  backToDeck: { zh: "返回卡组详情", en: "Back to deck detail" },
  previewOnly: {
    zh: "在线预览不计入学习进度，下载卡包后可正式学习",
    en: "Preview only: progress is not saved. Download the deck to start learning.",
  },
  noCards: { zh: "暂无对应卡片", en: "No cards available" },

  comeAgainLater: (count: number) => ({
    zh: `还有 ${count} 张卡片稍后再学一遍`,
    en: count === 1 ? "1 card will come up again later" : `${count} cards will come up again later`,
  }),
  deckIsEmpty: { zh: "这里还没有卡片", en: "No cards here yet" },
  deckIsEmptyBody: { zh: "添加几张，就可以开始学习了。", en: "Add some to start learning." },
  writeCard: { zh: "写一张卡片", en: "Write a Card" },
  importDeck: { zh: "导入卡包", en: "Import Deck" },

  newLimitReached: { zh: "今日新卡目标已达成", en: "Today's new cards are done" },
  reviewLimitReached: { zh: "今日复习配额已用完", en: "Today's review limit is reached" },
  nothingDue: { zh: "今日无待复习卡片", en: "No cards due today" },
  awesome: { zh: "太棒了！", en: "Awesome!" },
  newLimitNotice: (left: number) =>
    left < 1
      ? {
          zh: "今日新卡配额已用完，可点击下方追加新卡继续学习",
          en: "You've reached today's limit for new cards. You can add more below.",
        }
      : {
          zh: `今日新卡配额已用完，题库中还有 ${left} 张新卡待学`,
          en: `You've reached today's limit for new cards. ${left === 1 ? "1 more is" : `${left} more are`} waiting.`,
        },
  reviewLimitNotice: (left: number, isNewWaiting: boolean) => {
    if (left < 1)
      return {
        zh: "今日复习配额已用完，可点击下方提前复习更多卡片",
        en: "You've reached today's limit for reviews. You can review ahead below.",
      };
    const waiting = isNewWaiting
      ? { zh: "，新卡会等它们复习完再出现", en: " New cards come after them." }
      : { zh: "", en: "" };
    return {
      zh: `今日复习配额已用完，题库中还有 ${left} 张待复习${waiting.zh}`,
      en: `You've reached today's limit for reviews. ${left === 1 ? "1 more is" : `${left} more are`} due.${waiting.en}`,
    };
  },
  lateForExam: (days: number) => ({
    zh: `离考试还有 ${days} 天，照这个进度，有些卡片考前复习不到。可以点击下方多复习一些。`,
    en: `The exam is ${days === 1 ? "tomorrow" : `in ${days} days`}. At this pace, you won't get to some cards in time. You can review more below.`,
  }),
  studyTime: { zh: "学习用时", en: "Study Time" },
  minutes: (_count: number) => ({ zh: "分钟", en: "min" }),
  completed: { zh: "完成卡片", en: "Completed" },
  cards: (count: number) => ({ zh: "张", en: count === 1 ? "card" : "cards" }),
  streak: { zh: "连续天数", en: "Streak" },
  days: (count: number) => ({ zh: "天", en: count === 1 ? "day" : "days" }),
  ratingDistribution: { zh: "评分分布", en: "Rating Distribution" },
  statsFailed: { zh: "加载统计失败", en: "Failed to load stats" },
  extraStudy: { zh: "拓展学习", en: "Extra Study" },
  reviewAhead: { zh: "提前复习", en: "Review Ahead" },
  reviewAheadHint: { zh: "预学近几天到期卡片", en: "Study upcoming due cards" },
  extraNew: { zh: "追加新卡", en: "Extra New Cards" },
  extraNewHint: { zh: "额外学习 10 张新卡", en: "Learn 10 more new cards" },
  cram: { zh: "强化刷题", en: "Cram Drill" },
  cramHint: { zh: "自由自测，不改排程", en: "Self-test without schedule change" },
  missed: { zh: "错题与收藏", en: "Missed & Starred" },
  missedHint: { zh: "专项巩固重点卡片", en: "Focus on key cards" },
  pickDays: { zh: "选择提前复习天数", en: "Select days to review ahead" },
  pickDaysHint: {
    zh: "提前学习未来数天内到期的复习卡片，帮助巩固记忆",
    en: "Pre-study cards due in the coming days to reinforce memory",
  },
  withinDays: (days: number) => ({ zh: `${days} 天内`, en: `within ${days} ${days === 1 ? "day" : "days"}` }),
  startReviewAhead: { zh: "开始提前复习", en: "Start Review Ahead" },
  pickCount: { zh: "选择追加新卡张数", en: "Select extra new cards" },
  pickCountHint: {
    zh: "解开今日数量上限限制，额外学习未学过的新卡片",
    en: "Lift the daily cap and study unlearned new cards",
  },
  plusCards: (count: number) => ({ zh: `+${count} 张`, en: `+${count} cards` }),
  startExtra: { zh: "开始追加学习", en: "Start Extra Study" },
  addNewCards: { zh: "追加新卡学习", en: "Study More New Cards" },
  reviewMore: { zh: "提前复习更多卡片", en: "Review More Cards Ahead" },
  backHome: { zh: "返回首页", en: "Back to Home" },
} satisfies Texts;
