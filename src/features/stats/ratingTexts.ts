import type { Text } from "../../core/text/Text";
import { Rating } from "../schedule/Rating";

export const ratingTexts: Record<Rating, Text> = {
  [Rating.again]: { zh: "重来", en: "Again" },
  [Rating.hard]: { zh: "困难", en: "Hard" },
  [Rating.good]: { zh: "良好", en: "Good" },
  [Rating.easy]: { zh: "简单", en: "Easy" },
};
