import { CardQueue } from "../../core/db/AnkiCard";
import type { Text } from "../../core/text/Text";
import type { ChipTone } from "../../core/ui/widgets/Chip";

export interface CardState {
  label: Text;
  /** For a card's header. */
  short: Text;
  tone: ChipTone;
}

const learning: Text = { zh: "学", en: "Learning" };
const suspended: Text = { zh: "已暂停", en: "Paused" };
const buried: Text = { zh: "已埋藏", en: "Buried" };

export const cardStates = {
  [CardQueue.new]: { label: { zh: "新", en: "New" }, short: { zh: "新", en: "New" }, tone: "brand" },
  [CardQueue.learning]: { label: { zh: "学习中", en: "Learning" }, short: learning, tone: "warning" },
  [CardQueue.review]: {
    label: { zh: "复习中", en: "Review" },
    short: { zh: "复", en: "Review" },
    tone: "success",
  },
  [CardQueue.relearning]: { label: { zh: "重学中", en: "Relearn" }, short: learning, tone: "warning" },
  [-1]: { label: suspended, short: suspended, tone: "neutral" },
  [-2]: { label: buried, short: buried, tone: "neutral" },
  [-3]: { label: buried, short: buried, tone: "neutral" },
} satisfies Record<number, CardState>;

/** Cards that are not in the collection count as new. */
export const cardStateOf = (queue: number = CardQueue.new): CardState =>
  (cardStates as Record<number, CardState>)[queue] ?? cardStates[CardQueue.new];
