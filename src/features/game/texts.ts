import { sameInBoth, type Texts } from "../../core/text/Text";
import type { GrantedReward } from "../economy/EnergyProfile";

export const texts = {
  // Before a game
  modeClosed: {
    zh: "该对战模式暂时维护中，请选择其他模式",
    en: "This mode is down for maintenance. Please choose another one.",
  },
  loginTitle: { zh: "登录开启知识对决", en: "Log in to play" },
  loginDetail: {
    zh: "对战模式需登录账号以记录对决胜负并同步学习表现。",
    en: "You need an account to play, so your results are saved.",
  },
  loginNote: {
    zh: "登录后即可与 AI 或真实对手展开知识角逐",
    en: "Then play against the AI or real people",
  },
  logIn: { zh: "立即登录", en: "Log in" },
  notStarted: {
    zh: "开启对战失败，请稍后重试",
    en: "The game could not be started. Please try again later.",
  },
  deckNeeded: { zh: "请先选择已拥有的公开卡包", en: "Choose a deck to play with first" },

  // The lobby
  greeting: (name: string) => ({ zh: `${name}，来一局？`, en: `Ready, ${name}?` }),
  guest: { zh: "林间客", en: "learner" },
  streak: (days: number) => ({ zh: `连续 ${days} 天`, en: days === 1 ? "1 day" : `${days} days` }),
  arena: { zh: "知识竞技场", en: "Knowledge Arena" },
  arenaDetail: { zh: "卡片即战力", en: "Cards as power" },
  battlesToday: { zh: "今日场次", en: "Battles Today" },
  winRate: { zh: "对战胜率", en: "30-Day Win Rate" },
  winStreak: { zh: "当前连胜", en: "Win Streak" },
  games: (count: number) => ({ zh: `${count} 场`, en: String(count) }),
  duelModes: { zh: "对决模式", en: "Duel Modes" },
  chooseDeck: { zh: "选择对战卡包", en: "Choose a deck" },
  rulesAndSettings: { zh: "规则设置", en: "Rules & Settings" },
  play: { zh: "开战", en: "Play" },
  price: (gems: number) => ({ zh: `${gems} 颗宝石`, en: gems === 1 ? "1 gem" : `${gems} gems` }),

  // Choosing a deck
  deckTitle: { zh: "选择对战卡包题库", en: "Select Battle Deck" },
  decksFailed: {
    zh: "卡包加载失败，请检查网络后重试",
    en: "The decks could not be loaded. Please check your network.",
  },
  noDecks: {
    zh: "暂无可对战的公开卡包",
    en: "No decks to play with yet",
  },
  cardCount: (count: number) => ({
    zh: `共 ${count} 张卡片`,
    en: count === 1 ? "1 card total" : `${count} cards total`,
  }),
  unavailable: { zh: "不可用", en: "Unavailable" },

  // Rules and settings
  opponent: { zh: "对手", en: "Opponent" },
  playAi: { zh: "人机对决 (AI)", en: "AI Duel" },
  playPeople: { zh: "真人联机匹配", en: "Online PvP Match" },
  difficulty: { zh: "AI难度：", en: "AI Difficulty:" },
  easy: { zh: "休闲", en: "Casual" },
  medium: { zh: "进阶", en: "Advanced" },
  hard: { zh: "考霸", en: "Master" },
  effects: { zh: "游戏音效 (SFX)", en: "Game SFX" },
  effectsDetail: { zh: "正误反馈、倒计时与胜负音效", en: "Feedback, countdown and result sounds" },
  announcer: { zh: "实时语音播报 (Voice)", en: "Realtime Voice Announcer" },
  announcerDetail: {
    zh: "支持多语言播报对局轮次、答题正误与结算",
    en: "Multilingual turn, correctness and result voiceover",
  },
  announcerLanguage: { zh: "语种：", en: "Language:" },
  speaksChinese: { zh: "中文 (普通话)", en: "Chinese (Mandarin)" },
  speaksEnglish: { zh: "English (美式)", en: "English (US)" },
  noAnnouncer: {
    zh: "当前语言无真人声时将自动使用非人声音效兜底",
    en: "Non-vocal sound effects will be used when voice is unavailable",
  },
  syncSchedule: { zh: "同步到 FSRS 记忆复习", en: "Sync to FSRS Review Schedule" },
  syncScheduleDetail: {
    zh: "开启后本局对战答题将影响卡片调度，默认关闭",
    en: "Syncs battle results with card intervals, off by default",
  },

  // Finding an opponent
  rounds: (count: number) => ({ zh: `${count}局`, en: count === 1 ? "1 round" : `${count} rounds` }),
  searching: { zh: "匹配中", en: "Matching…" },
  connecting: { zh: "连接中", en: "Connecting" },
  matched: { zh: "准备开战！", en: "Ready to Battle!" },
  cancelMatch: { zh: "取消匹配", en: "Cancel Match" },
  entering: { zh: "正在进入对决战场...", en: "Entering the battlefield…" },
  learner: { zh: "学习者", en: "Learner" },
  rival: { zh: "对手", en: "Rival" },
  mate: { zh: "队友", en: "Teammate" },
  aiMate: { zh: "AI 队友", en: "AI Teammate" },
  aiSparring: { zh: "AI 陪练", en: "AI Sparring" },
  opponentReady: { zh: "已就绪", en: "Ready" },
  searchingTag: { zh: "匹配中", en: "Searching" },
  level: (level: number) => ({ zh: `LV.${level}`, en: `LV.${level}` }),
  matchTip: {
    zh: "每答对一题都会获得经验，输了也算",
    en: "Every correct answer earns XP, even if you lose",
  },
  nobodyFound: { zh: "匹配超时，请稍后重试", en: "No opponent found. Please try again later." },
  connectFailed: {
    zh: "建立对战连接失败，请返回大厅重试",
    en: "Couldn't connect to the game. Please try again.",
  },
  connectionLost: {
    zh: "对战连接已断开，请返回大厅重试",
    en: "The connection to the game was lost. Please check your network.",
  },
  gameBroken: {
    zh: "这局对战已中断，未使用的宝石会退回",
    en: "This match was interrupted. Unused gems will be refunded.",
  },

  // Getting ready
  matchFound: { zh: "匹配成功", en: "Match found" },
  getReady: { zh: "准备开始", en: "Get ready" },
  startingSoon: {
    zh: "即将开始，准备好回忆你的卡包",
    en: "Starting soon, get ready to recall your cards",
  },
  cancelReady: { zh: "取消准备", en: "Cancel ready" },

  // The battle
  me: { zh: "我", en: "Me" },
  myTag: { zh: "我", en: "YOU" },
  studyBuddy: { zh: "学习伙伴", en: "Study Buddy" },
  score: { zh: "比分", en: "Score" },
  roundOf: (round: number, total: number) => ({ zh: `${round}/${total}`, en: `${round}/${total}` }),
  correctUnit: { zh: "题", en: "" },
  rightAnswers: (count: number) => ({ zh: `答对 ${count} 题`, en: `${count} right` }),
  yourTurn: { zh: "轮到你了", en: "Your turn" },
  answering: { zh: "作答中", en: "Answering" },
  answered: { zh: "已作答", en: "Answered" },
  reconnecting: { zh: "网络中断，正在重新连接…", en: "Connection lost. Reconnecting…" },
  joining: {
    zh: "双方就绪，正在接入战场…",
    en: "Both ready, connecting to battle arena…",
  },
  drawingFirst: (deck: string) => ({
    zh: `正在从「${deck}」题库抽取首轮考题`,
    en: `Drawing first-round question from '${deck}'...`,
  }),
  drawing: { zh: "正在从卡包抽取本轮考题...", en: "Drawing round question from deck..." },
  startNow: { zh: "立即开局", en: "Start Now" },
  warmUp: { zh: "热身，不计分", en: "Warm-up, no points" },
  warmUpStem: (deck: string) => ({
    zh: `【${deck}】关于高效记忆与知识提取，下列哪项做法是最佳实践？`,
    en: `[${deck}] Which of the following is the best practice for efficient memorization and knowledge retrieval?`,
  }),
  warmUpRight: { zh: "主动回想与间隔复习", en: "Active recall with spaced repetition" },
  warmUpCramming: { zh: "单次长时间死记硬背", en: "One long cramming session" },
  warmUpSkimming: { zh: "仅在考前突击浏览", en: "Last-minute skimming before exams" },
  warmUpNothing: { zh: "完全不做任何标记与复盘", en: "No marking and no review at all" },
  warmUpReason: {
    zh: "认知科学研究表明，主动回忆（Active Recall）配合间隔重复（Spaced Repetition）是长效巩固记忆的最优方式。",
    en: "Cognitive science shows that active recall combined with spaced repetition is the most effective way to consolidate memory long-term.",
  },
  singleChoice: { zh: "单选题", en: "Single choice" },
  multipleChoice: { zh: "多选题", en: "Multiple choice" },
  multipleHint: {
    zh: "（多选，错选漏选均判为答错）",
    en: "Multiple choice - any wrong or missing selection counts as wrong",
  },
  counter: { zh: "对手答错，可反击", en: "Yours to take!" },
  opponentCounters: { zh: "你答错，对手可反击", en: "They can take it" },
  right: { zh: "答对了", en: "Correct" },
  wrong: { zh: "答错了", en: "Wrong" },
  rightOption: { zh: "正确答案", en: "Correct answer" },
  wrongOption: { zh: "选错了", en: "Your answer (wrong)" },
  theyKnew: (name: string) => ({ zh: `${name} 答对了`, en: `${name} got it` }),
  theyMissed: (name: string) => ({ zh: `${name} 答错了`, en: `${name} missed it` }),
  judging: { zh: "已作答 判定中", en: "Submitted · Judging" },
  theirTurn: (name: string) => ({ zh: `${name} 作答中`, en: `${name}'s turn` }),
  aiChose: { zh: "AI 对手选择了", en: "AI opponent chose" },
  opponentChose: (name: string) => ({ zh: `${name}选择了`, en: `${name} chose` }),
  submit: { zh: "确认提交所选答案", en: "Submit Selected Answer" },
  secondsLeft: (seconds: number) => ({
    zh: `${seconds} 秒内作答 · 超时判定作答失败`,
    en: `${seconds} s to answer · Timeout counts as failed`,
  }),
  secondsShort: (seconds: number) => ({ zh: `${seconds}s`, en: `${seconds}s` }),
  knowledgeCard: { zh: "知识卡片解析", en: "Knowledge Card Explanation" },
  viewPoint: { zh: "查看原卡知识点", en: "View Original Point" },
  timeOut: { zh: "作答超时", en: "Time Out" },
  wrongAnswer: { zh: "回答错误", en: "Wrong Answer" },
  correctOption: (letters: string) => ({
    zh: `正确选项是 ${letters}。牢记该核心概念与辨析要点，下次回合避免失误。`,
    en: `The correct option is ${letters}. Remember this key concept to avoid mistakes next time.`,
  }),
  notSent: {
    zh: "网络异常，操作未送达，请检查网络后重试",
    en: "That didn't go through. Please check your network and try again.",
  },
  preferences: { zh: "对战偏好设置", en: "Battle Preferences" },
  scheduleSync: { zh: "FSRS 记忆调度同步", en: "FSRS Memory Schedule Sync" },
  scheduleSyncOn: {
    zh: "已开启：本局答题结果将记录并同步至复习日程",
    en: "Enabled: Results will sync with your card review schedule",
  },
  scheduleSyncOff: {
    zh: "未开启：纯娱乐模式，不影响卡片记忆间隔",
    en: "Disabled: Casual match, will not affect review intervals",
  },
  exitTitle: { zh: "退出对战？", en: "Exit Match?" },
  exitBody: {
    zh: "当前正在激战中，提前退出将判定为认输。",
    en: "The battle is in progress. Exiting will count as forfeit.",
  },
  exitNote: {
    zh: "提示：退出视为弃权，开局消耗的宝石不予返还，且本局不结算 XP 与对战奖励。",
    en: "You won't get your gems back or earn any XP or rewards.",
  },
  stay: { zh: "继续战斗", en: "Continue" },
  exit: { zh: "确认退出", en: "Exit Match" },

  // Roulette
  you: { zh: "你", en: "You" },
  whoAnswers: { zh: "这一题谁来答？", en: "Who will answer?" },
  wheelHint: {
    zh: "答错了，对方可以接着答",
    en: "A wrong answer passes it to the other player",
  },
  tapToSpin: { zh: "点击转动", en: "Tap to spin" },
  theySpin: { zh: "对手转动中", en: "Their spin" },
  spinning: { zh: "转动中…", en: "Spinning…" },

  // Speed
  buzz: { zh: "抢 答", en: "BUZZ" },
  buzzHint: { zh: "点击抢先作答", en: "Tap to buzz first" },
  buzzing: { zh: "看看谁更快…", en: "Who was first?" },
  buzzSeconds: (seconds: number) => ({
    zh: `剩余 ${seconds} 秒 · 先按者得答题权`,
    en: `${seconds}s left · first press answers`,
  }),
  readFirst: (seconds: number) => ({
    zh: `读题锁定 · 还剩 ${seconds} 秒`,
    en: `Preview lock · ${seconds}s left`,
  }),
  readQuestion: { zh: "先读题", en: "Read it" },
  whoIsFirst: { zh: "抢答中", en: "Who is first?" },
  triedAlready: { zh: "对手可抢答", en: "Now they can buzz" },
  nobodyScored: { zh: "无人得分", en: "Nobody scored" },

  // Blind bets
  chooseConfidence: { zh: "选择信心档位", en: "How sure are you?" },
  betHint: {
    zh: "押得越高，答对越占优，答错也亏得越多",
    en: "High bets help if you're right, hurt if you're not",
  },
  betPlaced: { zh: "已下注，等待揭晓题目", en: "Bet placed. Here comes the question" },
  hasBet: { zh: "已下注", en: "Bet placed" },
  bothBets: (mine: string, theirs: string) => ({
    zh: `你押「${mine}」，对手押「${theirs}」`,
    en: `Your bet: ${mine} · Theirs: ${theirs}`,
  }),
  onlyOneKnew: (isMe: boolean) =>
    isMe
      ? { zh: "本回合归你：只有你答对", en: "Your round: only you were right" }
      : { zh: "本回合归对手：只有对手答对", en: "Their round: only they were right" },
  higherBet: (isMe: boolean) =>
    isMe
      ? { zh: "本回合归你：都答对，你押得更高", en: "Your round: both right, you bet more" }
      : { zh: "本回合归对手：都答对，对手押得更高", en: "Their round: both right, they bet more" },
  lowerBet: (isMe: boolean) =>
    isMe
      ? { zh: "本回合归你：都答错，你押得更低", en: "Your round: both wrong, you bet less" }
      : { zh: "本回合归对手：都答错，对手押得更低", en: "Their round: both wrong, they bet less" },
  fasterAnswer: (isMe: boolean) =>
    isMe
      ? { zh: "本回合归你：都答对，你更快", en: "Your round: both right, you were faster" }
      : { zh: "本回合归对手：都答对，对手更快", en: "Their round: both right, they were faster" },
  nobodysRound: { zh: "本回合平局：都答错，押得一样", en: "No winner: both wrong, same bet" },
  winsUnit: { zh: "胜", en: "won" },

  // Relay and arena
  yourLeg: { zh: "当前轮到你接棒！", en: "Take the baton!" },
  leg: (name: string) => ({ zh: `当前棒次: ${name}`, en: `Runner: ${name}` }),
  sharedLives: { zh: "团队共享生命:", en: "Team lives:" },
  teamLives: (count: number) => ({ zh: `团队共享生命: ${count}`, en: `Team lives: ${count}` }),
  youChampion: { zh: "你是当前擂主！守擂答题中", en: "You are the champion!" },
  champion: (name: string) => ({ zh: `当前擂主: ${name}（攻擂挑战）`, en: `Champion: ${name}` }),

  // The result
  result: { zh: "对战结算", en: "Result" },
  victory: sameInBoth("VICTORY"),
  draw: sameInBoth("DRAW"),
  defeat: sameInBoth("DEFEAT"),
  victoryDetail: { zh: "发挥神勇 · 强势压制夺得胜利", en: "Well played! You won this one" },
  drawDetail: { zh: "势均力敌 · 巅峰较量不相上下", en: "Neck and neck. One more?" },
  defeatDetail: {
    zh: "棋差一招 · 重点攻克薄弱盲区",
    en: "Not this time. Review what you missed and try again",
  },
  fasterDetail: (isMe: boolean) =>
    isMe
      ? { zh: "答对一样多 · 你用时更短", en: "Same score, but you were faster" }
      : { zh: "答对一样多 · 对手用时更短", en: "Same score, but they were faster" },
  knewMoreDetail: (isMe: boolean) =>
    isMe
      ? { zh: "赢的回合一样多 · 你答对更多", en: "Rounds tied, but you got more right" }
      : { zh: "赢的回合一样多 · 对手答对更多", en: "Rounds tied, but they got more right" },
  forfeitDetail: {
    zh: "你离开得太久，本局视为弃权",
    en: "You were away too long, so this counts as a forfeit",
  },
  theyLeft: { zh: "对手已离开", en: "They Left" },
  leftDetail: {
    zh: "本局提前结束，未进行的回合已退还宝石",
    en: "The match ended early. Your gems for unplayed rounds were refunded.",
  },
  leftBehindDetail: {
    zh: "对手离开时你领先，未进行的回合已退还宝石",
    en: "You were ahead when they left. Your gems for unplayed rounds were refunded.",
  },
  stayed: { zh: "坚持到底", en: "Stayed" },
  left: { zh: "已离开", en: "Left" },
  passed: { zh: "通关", en: "Passed" },
  passedDetail: { zh: "齐心协力 · 全队顺利通关", en: "You made it through together" },
  failed: { zh: "失败", en: "Failed" },
  mvp: { zh: "MVP 胜者", en: "MVP" },
  evenMatch: { zh: "平分秋色", en: "Even match" },
  theirVictory: { zh: "胜利", en: "Winner" },
  runnerUp: { zh: "惜败", en: "Runner-up" },
  xpReward: { zh: "经验奖励", en: "XP earned" },
  luckyEnergy: { zh: "幸运能量", en: "Lucky energy" },
  xpVictory: { zh: "胜局加成", en: "for winning" },
  xpDraw: { zh: "平局保底", en: "for a draw" },
  xpAnswers: { zh: "答对所得", en: "for correct answers" },
  xpDefeat: { zh: "参与保底", en: "for playing" },
  lucky: { zh: "欧皇抽中", en: "you got lucky" },
  unlucky: { zh: "未抽中", en: "not this time" },
  leveledUp: {
    zh: "🎉 恭喜升级！等级与每日能量上限已提升",
    en: "🎉 Level up! You get more energy every day",
  },
  loot: { zh: "额外战利品", en: "Bonus loot" },
  lootClaimed: { zh: "额外战利品已到账", en: "Bonus claimed" },
  lootOffer: ({ rewardEnergy, rewardGems, rewardXp }: GrantedReward) => ({
    zh: `+${rewardEnergy} 能量 · +${rewardGems} 宝石 · +${rewardXp} XP`,
    en: `+${rewardEnergy} energy · +${rewardGems} gems · +${rewardXp} XP`,
  }),
  lootGranted: ({ rewardEnergy, rewardGems, rewardXp }: GrantedReward) => ({
    zh: `🎉 恭喜获得额外战利品！+${rewardEnergy}能量, +${rewardGems}宝石, +${rewardXp}XP`,
    en: `🎉 Bonus loot: +${rewardEnergy} energy, +${rewardGems} gems, +${rewardXp} XP`,
  }),
  claim: { zh: "看短视频领取", en: "Watch & claim" },
  claimed: { zh: "已领取", en: "Claimed" },
  report: { zh: "智能学情诊断报告", en: "How you played" },
  analysing: { zh: "实时分析中", en: "Analyzing" },
  accuracy: { zh: "答题正确率", en: "Accuracy" },
  averageTime: { zh: "平均答题速度", en: "Time per answer" },
  noData: { zh: "暂无数据", en: "No answers" },
  lightning: { zh: "闪电快手", en: "Lightning" },
  steady: { zh: "正常步调", en: "Steady" },
  careful: { zh: "稳中求准", en: "Careful" },
  streakOfRight: (count: number) => ({
    zh: `最高连对 ${count} 题！`,
    en: `Your best streak: ${count} in a row!`,
  }),
  weakPoints: { zh: "知识点薄弱项", en: "Weak Points Analysis" },
  allPoints: (count: number) => ({ zh: `查看全部 ${count} 个薄弱考点`, en: `Show all ${count}` }),
  fewerPoints: { zh: "收起部分薄弱考点", en: "Show fewer" },
  seconds: (seconds: string) => ({ zh: `${seconds} 秒`, en: `${seconds} s` }),
  timeUsed: (seconds: number) => {
    const [minutes, rest] = [Math.floor(seconds / 60), seconds % 60];
    if (seconds < 1) return { zh: "用时 —", en: "Time —" };
    return minutes < 1
      ? { zh: `用时 ${rest} 秒`, en: `Time ${rest}s` }
      : { zh: `用时 ${minutes} 分 ${rest} 秒`, en: `Time ${minutes}m ${rest}s` };
  },
  analysisComing: { zh: "AI 正在生成本场分析…", en: "Looking at your answers…" },
  overallMastery: { zh: "本场综合掌握度", en: "Overall Mastery" },
  excellent: { zh: "表现出色", en: "Excellent" },
  solid: { zh: "基本掌握", en: "Solid" },
  toReview: { zh: "有待巩固", en: "To review" },
  commentHigh: {
    zh: "表现出众！反应迅速、正确率在线，核心知识点掌握扎实，继续保持这份状态！",
    en: "Outstanding! Sharp reflexes and solid accuracy — core knowledge firmly mastered. Keep it up!",
  },
  commentMiddle: {
    zh: "发挥稳健！多数内容掌握良好，把失分题加入复习计划巩固，下一场就能更进一步。",
    en: "Steady run! Most content is well mastered; add missed cards to your review plan and the next match will be even better.",
  },
  commentLow: {
    zh: "本场正确率偏低，部分知识点还不够牢固。建议将失分卡片加入今日复习，针对性巩固后胜率会明显提升。",
    en: "Accuracy was low this round — some knowledge points aren't solid yet. Add missed cards to today's review and your win rate will improve noticeably.",
  },
  toLobby: { zh: "返回大厅", en: "Back to Lobby" },
  again: { zh: "再来一局", en: "Play Again" },
  notSettled: {
    zh: "本局结算失败，经验未发放，请稍后重试",
    en: "The result couldn't be loaded. Your XP may appear later.",
  },
} satisfies Texts;
