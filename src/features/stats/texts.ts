import type { Texts } from "../../core/text/Text";

export const texts = {
  evaluations: { zh: "次评估", en: "evaluations" },
  noRatings: { zh: "暂无评分数据", en: "No rating data" },
} satisfies Texts;
