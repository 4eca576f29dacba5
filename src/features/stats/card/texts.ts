import type { Text, Texts } from "../../../core/text/Text";

const inDays = (days: number) => (days === 1 ? "1 day" : `${days} days`);

/** One card's schedule, health and history. */
export const texts = {
  nextReview: { zh: "下次学习", en: "Next Review" },
  noSchedule: { zh: "暂无排程", en: "No Schedule" },
  dueToday: { zh: "今日到期", en: "Due Today" },
  tomorrow: { zh: "明天", en: "Tomorrow" },
  inDays: (days: number) => ({ zh: `${days} 天后`, en: `In ${inDays(days)}` }),
  deck: { zh: "所属卡包", en: "Deck" },

  memoryHealth: { zh: "记忆健康度", en: "Memory Health" },
  excellent: (score: number) => ({ zh: `${score}% 优秀`, en: `${score}% Excellent` }),
  good: (score: number) => ({ zh: `${score}% 良好`, en: `${score}% Good` }),
  needsAttention: (score: number) => ({ zh: `${score}% 需关注`, en: `${score}% Needs Attention` }),
  adviceExcellent: {
    zh: "记忆稳固度极佳，调度机制正常运作中。建议保持现有复习节奏。",
    en: "Memory stability is excellent and the scheduling mechanism operates normally. Keep up your current review pace.",
  },
  adviceGood: {
    zh: "记忆进入巩固期，偶有遗忘波动。建议关注下次复习时的提示信息。",
    en: "Memory is entering consolidation with minor fluctuations. Pay attention to tips during future reviews.",
  },
  adviceDifficult: {
    zh: "卡片遗忘率较高（易错卡片），建议重读原文或调整卡片正面提示词。",
    en: "Higher lapse rate detected (difficult card). Consider rereading the original material or optimizing the question prompt.",
  },
  notStudied: {
    zh: "还没有学过这张卡片。复习几次后，这里会显示你记得有多牢。",
    en: "You haven't studied this card yet. After a few reviews, you'll see how well you remember it.",
  },

  interval: { zh: "记忆间隔", en: "Interval" },
  days: (count: number) => ({ zh: "天", en: count === 1 ? "day" : "days" }),
  easeFactor: { zh: "难度因子", en: "Ease Factor" },
  usual: { zh: "默认", en: "Default" },
  lapses: { zh: "遗忘次数", en: "Lapses" },
  totalReviews: { zh: "总复习数", en: "Total Reviews" },
  times: (count: number) => ({ zh: "次", en: count === 1 ? "time" : "times" }),

  timeline: (count: number) => ({ zh: `历史打卡轨迹 (${count})`, en: `Review History Timeline (${count})` }),
  noLogs: { zh: "暂无打卡记录", en: "No review logs yet" },
  logFailed: { zh: "加载打卡历史日志失败", en: "Failed to load review logs" },
  unknownRating: { zh: "未知", en: "Unknown" },
  unknownTime: { zh: "未知时间", en: "Unknown Time" },

  details: { zh: "打卡轨迹详情", en: "Review Log Details" },
  rating: { zh: "打卡评价", en: "Review Rating" },
  responseTime: { zh: "答题耗时", en: "Response Time" },
  seconds: (seconds: string) => ({ zh: `${seconds} 秒`, en: `${seconds} s` }),
  previousInterval: { zh: "上次复习间隔", en: "Previous Interval" },
  learningStage: { zh: "学习阶段", en: "Learning Stage" },
  intervalDays: (days: number) => ({ zh: `${days} 天`, en: `${days} d` }),
  adjustedInterval: { zh: "本次调整后", en: "Adjusted Interval" },
  stability: { zh: "记忆稳定度", en: "Memory Stability" },
  reviewTime: { zh: "打卡时间", en: "Review Time" },
  rawData: { zh: "原始数据(Debug)", en: "Raw Data (Debug)" },
  gotIt: { zh: "知道了", en: "Got it" },
} satisfies Texts;

/** Describes an interval from the review log. Positive ones are days, negative ones seconds. */
export function scheduledIntervalText(ivl: number): Text {
  if (ivl > 0) return { zh: `计划 ${ivl} 天后复习`, en: `Scheduled in ${ivl}d` };
  if (ivl === 0) return { zh: "计划今天复习", en: "Scheduled for today" };
  const seconds = -ivl;
  if (seconds < 60) return { zh: `计划 ${seconds} 秒后复习`, en: `Scheduled in ${seconds}s` };
  const minutes = Math.round(seconds / 60);
  if (seconds < 3600) return { zh: `计划 ${minutes} 分钟后复习`, en: `Scheduled in ${minutes}m` };
  const hours = Math.round(seconds / 3600);
  return { zh: `计划 ${hours} 小时后复习`, en: `Scheduled in ${hours}h` };
}
