import type { Texts } from "../../core/text/Text";

const cards = (count: number) => (count === 1 ? "1 card" : `${count} cards`);

export const texts = {
  energyAmount: (count: number | string) => ({ zh: `能量 ${count}`, en: `${count} energy` }),
  gemAmount: (count: number) => ({ zh: `宝石 ${count}`, en: count === 1 ? "1 gem" : `${count} gems` }),
  gotIt: { zh: "我知道了", en: "Got it" },

  // Energy
  energyGone: { zh: "当前能量已耗尽", en: "You are out of energy" },
  energyStation: { zh: "能量补给站", en: "Energy" },
  energyGoneDetail: {
    zh: "明天零点自动恢复，也可看视频快速补给。",
    en: "It refills at midnight. Watch a short video to get some now.",
  },
  energyStationDetail: {
    zh: "背卡消耗能量，可提前观看视频储备。",
    en: "Studying uses energy. Watch a video to stock up.",
  },
  availableNow: { zh: "当前可用", en: "Available" },
  studyCost: { zh: "学习消耗", en: "Per card" },
  videoRefill: { zh: "广告补给", en: "Per video" },
  currentEnergy: (total: number, extra: number) =>
    extra > 0
      ? { zh: `当前能量：${total} (含 +${extra} 临时)`, en: `Energy: ${total} (${extra} for today only)` }
      : { zh: `当前能量：${total}`, en: `Energy: ${total}` },
  refillsUsedUp: {
    zh: "今日广告补给额度已用完，明日重置",
    en: "No more refills today. Come back tomorrow.",
  },
  watchForEnergy: (count: number) => ({
    zh: `看视频补给 +${count} 能量`,
    en: `Watch a video: +${count} energy`,
  }),
  storeEnergy: (count: number) => ({
    zh: `看视频储备 +${count} 能量`,
    en: `Watch a video: +${count} energy`,
  }),
  leaveStudy: { zh: "退出学习", en: "Stop Studying" },
  energyGranted: (count: number) => ({
    zh: `🎉 恭喜获得 +${count} 临时能量！当日有效`,
    en: `🎉 +${count} energy for today!`,
  }),

  // Gems
  trialGems: { zh: "体验宝石", en: "Trial Gems" },
  trialGemsGone: { zh: "体验宝石已用尽", en: "Your trial gems are used up" },
  trialGemsDetail: {
    zh: "已赠送新人体验宝石，登录可永久保存",
    en: "A welcome gift. Log in to keep them.",
  },
  trialGemsGoneDetail: {
    zh: "登录账号即可领取每日免费宝石与等级特权",
    en: "Log in for free daily gems and level rewards.",
  },
  gemStation: { zh: "宝石补给站", en: "Gems" },
  gemsShort: { zh: "宝石余额不足", en: "Not enough gems" },
  gemStationDetail: {
    zh: "宝石可用于高阶权益，可提前储备。",
    en: "Use gems for extras like AI. Watch a video to stock up.",
  },
  gemsShortDetail: { zh: "当前宝石不足，可看视频快速补给。", en: "Watch a short video to get more." },
  neededNow: { zh: "本次需要", en: "Needed" },
  gemBalance: (count: number) => ({ zh: `当前宝石余额：${count} 颗`, en: `Gems: ${count}` }),
  trialBalance: (count: number) => ({ zh: `试用宝石：${count} 颗`, en: `Trial gems: ${count}` }),
  trialBalanceDetail: {
    zh: "登录即享每日免费发放与永久保存",
    en: "Log in to get free gems every day and keep them",
  },
  unlockGems: { zh: "登录解锁每日免费宝石", en: "Free gems every day" },
  unlockGemsDetail: {
    zh: "升级 Lv.1+ 每日自动发放 10+ 宝石",
    en: "From level 1: 10 or more gems a day",
  },
  logInToKeep: { zh: "登录保存宝石", en: "Log in to keep them" },
  logInForGems: { zh: "登录获取每日宝石", en: "Log in for daily gems" },
  watchForGems: (count: number) => ({ zh: `看视频获取 +${count} 宝石`, en: `Watch a video: +${count} gems` }),
  storeGems: (count: number) => ({ zh: `看视频储备 +${count} 宝石`, en: `Watch a video: +${count} gems` }),
  notNow: { zh: "暂不需要", en: "Not Now" },
  gemsGranted: (count: number) => ({ zh: `🎉 恭喜获得 +${count} 宝石补给！`, en: `🎉 +${count} gems!` }),

  // The advertisement
  advertisement: { zh: "广告", en: "Ad" },
  secondsToEnergy: (seconds: number) =>
    seconds > 0
      ? { zh: `${seconds} 秒后获得奖励`, en: `Your reward in ${seconds} s` }
      : { zh: "已获得奖励", en: "Reward earned" },
  energyVideoTitle: { zh: "激励视频广告演示", en: "A short break" },
  energyVideoDetail: (count: number) => ({
    zh: `模拟观看完整广告中，倒计时结束后自动发放 +${count} 能量`,
    en: `You'll get +${count} energy at the end`,
  }),
  sponsored: { zh: "精选赞助内容", en: "Sponsored" },
  secondsToReward: (seconds: number) =>
    seconds > 0 ? { zh: `${seconds} s 领奖`, en: `${seconds} s` } : { zh: "已获得奖励", en: "Reward earned" },
  videoTitle: { zh: "青禾卡 高效记忆生态", en: "Remember more with Quorvale" },
  videoDetail: {
    zh: "利用间隔重复算法与 AI 知识竞技，每天 10 分钟轻松掌握海量卡片。",
    en: "Spaced repetition, ten minutes a day: that is all it takes.",
  },
  watchToEnd: { zh: "观看完整视频即可获得丰厚道具奖励", en: "Watch to the end for your reward" },
  granting: { zh: "🎉 正在发放奖励中...", en: "🎉 Your reward is on its way..." },

  // The reward for a day's study
  noReward: { zh: "今日还没有学习卡片，暂无打卡奖励", en: "No cards studied today, so no reward yet" },
  checkInReward: { zh: "打卡奖励", en: "Daily reward" },
  rewardReceived: { zh: "今日已领取", en: "Claimed today" },
  doubleReward: { zh: "翻倍 x2", en: "Double it" },
  doubled: { zh: "已翻倍 x2", en: "Doubled" },
  rewardDoubled: (energy: number, xp: number) => ({
    zh: `🎉 恭喜获得翻倍打卡奖励！+${energy}能量, +${xp}XP`,
    en: `🎉 Reward doubled: +${energy} energy, +${xp} XP`,
  }),
  milestone: (count: number) => ({
    zh: `🎉 已学 ${count} 张卡！获得里程碑补给 +1 能量`,
    en: `🎉 ${count} cards studied: +1 energy`,
  }),

  // The day's limits
  packLimit: { zh: "该卡包今日额度已满", en: "This deck is done for today" },
  globalLimit: { zh: "今日学习额度已满", en: "You have reached today's limit" },
  packLimitDetail: (count: number) => ({
    zh: `该卡包今天已完成 ${count} 张卡片学习，已达到单卡包的每日上限。`,
    en: `You've studied ${cards(count)} from this deck today and reached its daily limit.`,
  }),
  globalLimitDetail: (count: number) => ({
    zh: `您今天已完成 ${count} 张卡片的背卡学习，已达每日全局额度上限。`,
    en: `You've studied ${cards(count)} today and reached your daily limit.`,
  }),
  gamesAreFree: { zh: "游戏测验不占额度", en: "Games don't count toward it" },
  gamesAreFreeDetail: {
    zh: "可前往对战或挑战巩固卡片，并继续获取等级经验值。",
    en: "Practice your cards in a game and keep earning XP.",
  },
  openGames: { zh: "前往游戏模式", en: "Go to Games" },
  leaveReview: { zh: "退出复习", en: "Stop for Today" },

  // Level
  level: (level: number) => ({ zh: `Lv.${level}`, en: `Lv.${level}` }),
  levelProgress: { zh: "等级进度", en: "Progress to the next level" },
  perDay: (count: number) => ({ zh: `+${count}/天`, en: `+${count}/day` }),
  dailyCap: (count: number) => ({ zh: `上限${count}`, en: `max ${count}` }),
  xp: (xp: number, next: number) => ({ zh: `${xp} / ${next} XP`, en: `${xp} / ${next} XP` }),
} satisfies Texts;
