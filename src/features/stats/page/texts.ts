import type { Texts } from "../../../core/text/Text";

const days = (count: number) => (count === 1 ? "1 day" : `${count} days`);
const reviews = (count: number) => (count === 1 ? "1 review" : `${count} reviews`);
const months = (count: number) => (count === 1 ? "1 Month" : `${count} Months`);

/** The statistics page. */
export const texts = {
  statistics: { zh: "学习统计", en: "Study Statistics" },
  overview: { zh: "概览", en: "Overview" },
  memory: { zh: "记忆", en: "Memory" },
  efficiency: { zh: "效率", en: "Efficiency" },
  loadFailed: { zh: "加载统计数据失败", en: "Failed to load statistics" },

  pastMonths: (count: number) => ({ zh: `近 ${count} 个月`, en: `Past ${months(count)}` }),
  chooseRange: { zh: "选择复习图展现范围", en: "Select Review Chart Range" },
  chooseHeatmapRange: { zh: "选择热力图展现范围", en: "Select Heatmap Range" },

  streak: { zh: "连续学习", en: "Streak" },
  streakDays: (count: number) => ({ zh: "天", en: count === 1 ? "Day" : "Days" }),
  keepItUp: { zh: "继续保持！不断突破自己", en: "Keep it up! Break your records" },
  startStreak: { zh: "今天复习一张卡片，就是新的开始", en: "Review one card today to start a new streak" },
  goodAnswerRate: { zh: "总体掌握率", en: "Mastery Rate" },
  goodAnswersCount: { zh: "评为良好或简单的回答", en: "of answers were Good or Easy" },
  totalCards: { zh: "累计卡片数", en: "Total Cards" },
  totalStudyTime: { zh: "累计学习时长", en: "Total Study Time" },
  minutes: { zh: "分钟", en: "min" },
  activeDays: { zh: "活跃天数", en: "Active Days" },
  ofLastDays: (count: number) => ({ zh: `近 ${count} 天`, en: `of ${count}` }),

  dailyReviews: { zh: "每日复习量", en: "Daily Reviews" },
  dailyReviewsLabel: (count: number, today: number, max: number) => ({
    zh: `近 ${count} 个月每日复习量：今天 ${today} 次，最多一天 ${max} 次`,
    en: `Daily reviews of the past ${months(count).toLowerCase()}: ${today} today, ${max} on the busiest day`,
  }),
  heatmap: { zh: "学习热力图", en: "Study Heatmap" },
  heatmapLabel: (count: number, active: number) => ({
    zh: `近 ${count} 个月的学习日历：有 ${active} 天学习过`,
    en: `Calendar of the past ${months(count).toLowerCase()}: ${days(active)} with reviews`,
  }),
  weekdays: (weekday: number) => ({
    zh: `周${"一二三四五六日"[weekday]}`,
    en: ["Mon", "Tue", "Wed", "Thu", "Fri", "Sat", "Sun"][weekday] ?? "",
  }),
  month: (month: number) => ({ zh: `${month}月`, en: String(month) }),
  reviewsOfDay: (count: number) => ({ zh: `${count} 次复习`, en: reviews(count) }),
  missed: { zh: "未打卡 💤", en: "Missed 💤" },
  notYet: { zh: "今天还没有学习", en: "Not studied yet" },
  noReviews: { zh: "没有复习", en: "No reviews" },
  less: { zh: "少", en: "Less" },
  more: { zh: "多", en: "More" },

  trueRetention: { zh: "真实记忆保留率", en: "True Retention" },
  stubbornCards: { zh: "顽固卡片 (Leech)", en: "Leech Cards" },
  cards: (count: number) => ({ zh: `${count} 张`, en: count === 1 ? "1 Card" : `${count} Cards` }),
  forgettingCurve: { zh: "实测记忆遗忘曲线", en: "Forgetting Curve" },
  forgettingCurveLabel: (first: { days: number; rate: string }, last: { days: number; rate: string }) => ({
    zh: `间隔 ${first.days} 天时记住 ${first.rate}，间隔 ${last.days} 天时记住 ${last.rate}`,
    en: `${first.rate} remembered after ${days(first.days)}, ${last.rate} after ${days(last.days)}`,
  }),
  interval: (length: number, samples: number) => ({
    zh: `间隔 ${length} 天 (样本 ${samples} 次)`,
    en: `Interval ${length}d (samples: ${samples})`,
  }),
  noForgettingData: {
    zh: "当前时间范围内无复习遗忘数据",
    en: "No forgetting data in the selected range",
  },
  reviewTypes: { zh: "复习类型构成", en: "Review Type Breakdown" },
  noReviewTypes: { zh: "暂无复习类型数据", en: "No review type data" },
  allReviews: { zh: "总刷卡", en: "Total" },
  learn: { zh: "学习卡", en: "Learn" },
  review: { zh: "复习卡", en: "Review" },
  relearn: { zh: "重学卡", en: "Relearn" },
  filtered: { zh: "过滤卡", en: "Filtered" },

  peakTime: { zh: "最佳高效时段", en: "Peak Efficiency Time" },
  reactionTime: { zh: "平均反应时间", en: "Average Reaction Time" },
  noData: { zh: "暂无数据", en: "No data yet" },
  hourlyEfficiency: { zh: "24小时学习效率分布", en: "24-Hour Study Efficiency Distribution" },
  hourlyEfficiencyLabel: (hours: string, rate: string) => ({
    zh: `${hours} 学习效率最高，记住 ${rate}`,
    en: `You remember best from ${hours}: ${rate}`,
  }),
  noHourlyData: { zh: "暂无 24 小时效率分布数据", en: "No 24-hour efficiency distribution data" },
  reactionByRating: { zh: "答题反应时间 (按评分)", en: "Reaction Time by Rating" },

  nothingYet: { zh: "从第一次复习开始", en: "It starts with your first review" },
  overviewToCome: {
    zh: "学过卡片后，这里会显示你的连续天数、每日复习量和学习日历。",
    en: "Once you've studied, you'll see your streak, daily reviews and a calendar of your study days.",
  },
  memoryToCome: {
    zh: "卡片再次出现后，这里会显示你记住了多少，以及间隔变长后还记得多少。",
    en: "Once cards come back for review, you'll see how much you remember, even after longer intervals.",
  },
  efficiencyToCome: {
    zh: "学过卡片后，这里会显示你一天中哪个时段记得最好，以及答题有多快。",
    en: "Once you've studied, you'll see what time of day you remember best and how quickly you answer.",
  },
  example: { zh: "示例", en: "Example" },
  startStudying: { zh: "开始学习", en: "Start Learning" },
} satisfies Texts;
