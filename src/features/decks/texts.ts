import type { Texts } from "../../core/text/Text";

export const texts = {
  // Deck list
  searchDecks: { zh: "搜索卡包...", en: "Search decks..." },
  noDecks: { zh: "暂无卡包", en: "No decks yet" },
  noMatchingDecks: { zh: "未找到匹配卡包", en: "No matching decks found" },
  defaultKind: { zh: "默认卡包", en: "Default Deck" },
  filteredKind: { zh: "动态卡包", en: "Filtered Deck" },
  deckKind: { zh: "卡包", en: "Deck" },
  cardsInTotal: (count: number) => ({
    zh: `共 ${count} 张卡片`,
    en: count === 1 ? "1 card in total" : `${count} cards in total`,
  }),
  cardsLeft: (count: number) => ({
    zh: `剩 ${count} 张待复习`,
    en: count === 1 ? "1 due card left" : `${count} due cards left`,
  }),
  cards: (count: number) => ({ zh: `${count} 张卡片`, en: count === 1 ? "1 card" : `${count} cards` }),
  overallMastery: { zh: "总体掌握进度", en: "Overall Mastery Progress" },
  masteredMeans: { zh: "已掌握：复习间隔 21 天以上", en: "Mastered: reviews are at least 21 days apart" },
  deckNumbers: (due: number, mastered: number, total: number) => ({
    zh: `待复习 ${due} · 已掌握 ${mastered} · 总卡片 ${total}`,
    en: `Due ${due} · Mastered ${mastered} · Total ${total}`,
  }),
  startReview: { zh: "开始复习", en: "Start Review" },
  startStudy: { zh: "开始学习", en: "Start study" },
  allDone: { zh: "已全部完成", en: "All done" },
  suspended: { zh: "已暂停", en: "Paused" },
  subdecks: (count: number) => ({
    zh: `${count} 个子卡包`,
    en: count === 1 ? "1 sub-deck" : `${count} sub-decks`,
  }),
  due: (count: number) => ({ zh: `待复习 ${count}`, en: `${count} due` }),
  newCards: (count: number) => ({ zh: `新卡 ${count}`, en: `${count} new` }),

  // A deck's page
  totalCards: { zh: "总卡数", en: "Total Cards" },
  dueToday: { zh: "今日待复习", en: "Due Today" },
  mastered: { zh: "已掌握", en: "Mastered" },
  category: { zh: "分类", en: "Category" },
  all: { zh: "全部", en: "All" },
  showSubdecks: (name: string) => ({ zh: `展开${name}`, en: `Expand ${name}` }),
  hideSubdecks: (name: string) => ({ zh: `收起${name}`, en: `Collapse ${name}` }),
  moreFor: (name: string) => ({ zh: `${name}：更多操作`, en: `More for ${name}` }),

  // Actions
  listen: { zh: "听卡片", en: "Listen to Cards" },
  createCard: { zh: "新建卡片", en: "New Card" },
  addSubdeck: { zh: "添加子卡包", en: "Add Subdeck" },
  rename: { zh: "重命名", en: "Rename" },
  renameDeck: { zh: "重命名卡包", en: "Rename Deck" },
  enterNewName: { zh: "请输入新的名称", en: "Enter a new name" },
  deleteDeck: { zh: "删除卡包", en: "Delete Deck" },
  reallyDelete: (name: string) => ({
    zh: `确定要删除卡包"${name}"及其所有子卡包和卡片吗？此操作不可撤销。`,
    en: `Are you sure you want to delete deck "${name}" along with all its sub-decks and cards? This action cannot be undone.`,
  }),
  reallyDeleteDeckOnly: (name: string) => ({
    zh: `确定要删除卡包"${name}"及其所有子卡包吗？其中的卡片会移到默认卡包。`,
    en: `Are you sure you want to delete deck "${name}" along with all its sub-decks? Its cards move to the default deck.`,
  }),
  deleteNotesToo: { zh: "同时删除关联的笔记与卡片", en: "Also delete associated notes & cards" },

  // Deck picker
  selectTargetDeck: { zh: "选择目标卡包", en: "Select Target Deck" },
  createTopLevelDeck: { zh: "新建顶层卡包", en: "Create Top-level Deck" },
  addSubdeckTo: (name: string) => ({ zh: `在${name}中添加子卡包`, en: `Add a sub-deck to ${name}` }),

  // Options
  deckSettings: { zh: "卡包设置", en: "Deck Settings" },
  createDeck: { zh: "新建卡包", en: "Create Deck" },
  general: { zh: "常用", en: "General" },
  advanced: { zh: "高级", en: "Advanced" },
  optionKinds: { zh: "设置分类", en: "Settings sections" },
  deckName: { zh: "卡包名称", en: "Deck Name" },
  deckNameExample: { zh: "例如: CET-6 核心词汇包", en: "e.g., CET-6 Core Vocabulary" },
  deckNeedsName: { zh: "单词表名称不能为空", en: "Enter a deck name" },
  parentDeck: { zh: "所属父卡包", en: "Parent Deck" },
  noParent: { zh: "无 (顶级卡包)", en: "None (Top-level Deck)" },
  change: { zh: "更改", en: "Change" },
  selectParentDeck: { zh: "选择父卡包", en: "Select Parent Deck" },
  setTopLevel: { zh: "设为顶级卡包 (无父级)", en: "Set as Top-level (No Parent)" },
  studyScenario: { zh: "学习场景", en: "Study Scenario" },
  longTermBadge: { zh: "长期", en: "Long-term" },
  examBadge: { zh: "应试", en: "Exam Prep" },
  targetRetention: { zh: "记忆留存标准", en: "Target Retention" },
  examIsOver: {
    zh: "考试日已到。距离下一场还有几天？",
    en: "The exam day has come. How many days until the next one?",
  },
  daysUntilExam: { zh: "距离考试倒计时", en: "Days Until Exam" },
  sprint: { zh: "考前冲刺", en: "Sprint" },
  days: { zh: "天", en: "days" },
  saveDeck: { zh: "保存卡包设置", en: "Save Deck Settings" },
  saving: { zh: "保存中...", en: "Saving..." },

  dailyLimits: { zh: "每日定量与顺序", en: "Daily Limits & Order" },
  newPerDay: { zh: "每日新卡上限", en: "New Cards / Day" },
  newPerDayHelp: { zh: "每天最多学习的新卡片数量", en: "Maximum number of new cards to introduce daily" },
  reviewsPerDay: { zh: "每日学习上限", en: "Maximum Reviews / Day" },
  reviewsPerDayHelp: { zh: "每天最多学习的卡片数量", en: "Maximum number of review cards to study daily" },
  generalLimitHolds: (limit: number) => ({
    zh: `设置中的每日上限是 ${limit} 张，以较小者为准。`,
    en: `The daily limit in Settings is ${limit}. The lower limit applies.`,
  }),
  stepsNotRead: (pieces: string) => ({
    zh: `「${pieces}」不是整数分钟，改好后才会生效。`,
    en: `"${pieces}" isn't in whole minutes. Correct it to apply the change.`,
  }),
  newOrder: { zh: "新卡出现顺序", en: "New Card Insertion Order" },
  newOrderHelp: { zh: "新卡片展示的先后顺序", en: "Display order for newly introduced cards" },
  orderAdded: { zh: "按添加顺序", en: "Order added" },
  orderRandom: { zh: "随机顺序", en: "Random order" },

  audioAndTimer: { zh: "音频与计时器设置", en: "Audio & Timer Settings" },
  autoplay: { zh: "自动播放音频", en: "Automatically Play Audio" },
  autoplayHelp: {
    zh: "卡片切面时自动播放对应音频",
    en: "Play audio automatically when card sides change",
  },
  replayQuestion: { zh: "重播答案时包含问题音频", en: "Replay Question Audio on Answer" },
  replayQuestionHelp: {
    zh: "在答案面重新播放音频时，同时播放问题音频",
    en: "Include question audio when replaying on answer side",
  },
  waitForAudio: { zh: "等待音频播完", en: "Wait for Audio Completion" },
  waitForAudioHelp: {
    zh: "自动前进或切卡前等待音频播放完毕",
    en: "Wait for audio playback before auto-advancing",
  },
  showTimer: { zh: "显示计时器", en: "Show Timer" },
  showTimerHelp: {
    zh: "学习界面显示答题倒计时/计时",
    en: "Show question timer/countdown on study screen",
  },
  maxAnswerSeconds: { zh: "回答时间记录上限", en: "Max Answer Time Recorded" },
  maxAnswerSecondsHelp: {
    zh: "单次答题记入统计的最大秒数（超时按此记录）",
    en: "Maximum seconds recorded for study statistics",
  },
  stopTimer: { zh: "显示答案即停止计时", en: "Stop Timer on Show Answer" },
  stopTimerHelp: { zh: "点击显示答案后停止屏幕计时器", en: "Stop screen timer once answer is shown" },

  newCardsTab: { zh: "新卡", en: "New Cards" },
  learningAndGraduating: { zh: "初学与首次复习", en: "Learning Steps & Graduating" },
  learningSteps: { zh: "初学步骤 (分钟)", en: "Learning Steps (min)" },
  learningStepsHelp: {
    zh: "新卡首次学习的间隔步骤,按 Good 推进、Again 回首步",
    en: "Interval steps for new cards; advances on Good, resets on Again",
  },
  learningStepsExample: { zh: "如: 1 10", en: "e.g., 1 10" },
  graduatingInterval: { zh: "首次复习间隔 (天)", en: "Graduating Interval (days)" },
  graduatingIntervalHelp: {
    zh: "走完初学步骤后，第一次复习至少间隔的天数",
    en: "Minimum days before the first review after the learning steps",
  },
  siblingStrategy: { zh: "关联卡片策略", en: "Sibling Cards Strategy" },
  buryNew: { zh: "推迟新卡关联卡", en: "Bury New Siblings" },
  buryNewHelp: {
    zh: "答完一张新卡,关联卡埋到明天",
    en: "Bury sibling cards until next day after answering a new card",
  },
  siblingNote: {
    zh: "关联卡指同一笔记生成的多张卡（如正反两面）",
    en: "Sibling cards refer to cards generated from the same note",
  },

  reviewsTab: { zh: "复习", en: "Reviews" },
  reviewMaximum: { zh: "复习间隔上限", en: "Review Maximum Interval" },
  maxInterval: { zh: "最长复习间隔 (天)", en: "Maximum Interval (days)" },
  maxIntervalHelp: {
    zh: "复习卡的最大间隔上限，达到后各评级间隔均受此限制",
    en: "Upper bound for review intervals",
  },
  reviewSiblings: { zh: "关联卡片控制", en: "Review Sibling Cards" },
  siblingMinInterval: { zh: "关联卡最小间隔 (天)", en: "Sibling Minimum Interval (days)" },
  siblingMinIntervalHelp: {
    zh: "同一笔记卡片再次出现的最小间隔",
    en: "Minimum interval before another sibling card appears",
  },
  buryReviews: { zh: "推迟复习关联卡", en: "Bury Review Siblings" },
  buryReviewsHelp: {
    zh: "答完一张复习卡,关联卡埋到明天",
    en: "Bury sibling cards until next day after answering a review card",
  },

  lapsesTab: { zh: "遗忘", en: "Lapses" },
  relearning: { zh: "重学设置", en: "Relearning Settings" },
  relearningSteps: { zh: "重学步骤 (分钟)", en: "Relearning Steps (min)" },
  relearningStepsHelp: {
    zh: "复习卡答错后,重新学习的间隔步骤",
    en: "Interval steps when a review card is failed",
  },
  relearningStepsExample: { zh: "如: 10", en: "e.g., 10" },
  relearnMinInterval: { zh: "重学最小间隔 (天)", en: "Minimum Interval (days)" },
  relearnMinIntervalHelp: {
    zh: "重学步骤走完并按 Good 毕业后，下一次复习的最小间隔天数",
    en: "Minimum interval after completing relearning steps",
  },
  leeches: { zh: "记忆难点", en: "Leech Management" },
  leechThreshold: { zh: "记忆难点阈值", en: "Leech Threshold" },
  leechThresholdHelp: { zh: "累计遗忘达到指定次数时标记", en: "Mark card after failing this many times" },
  leechAction: { zh: "记忆难点处置方式", en: "Leech Action" },
  leechActionHelp: { zh: "触发难点阈值后的处理动作", en: "Action taken when leech threshold is reached" },
  leechTag: { zh: "仅打标签 (继续复习)", en: "Tag Only (Continue)" },
  leechSuspend: { zh: "挂起卡片 (暂停学习)", en: "Suspend Card" },
} satisfies Texts;
