import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { Chip, type ChipTone } from "../../../core/ui/widgets/Chip";
import { cardTexts } from "./cardTexts";

const states: Readonly<Record<number, { label: Text; tone: ChipTone }>> = {
  0: { label: cardTexts.new, tone: "brand" },
  1: { label: cardTexts.learning, tone: "warning" },
  2: { label: cardTexts.review, tone: "success" },
  3: { label: cardTexts.relearning, tone: "warning" },
  [-1]: { label: cardTexts.suspended, tone: "neutral" },
  [-2]: { label: cardTexts.buried, tone: "neutral" },
  [-3]: { label: cardTexts.buried, tone: "neutral" },
};

/** How far a card has come, by its queue. A card that is in no collection yet is new. */
export function CardStatusBadge({ queue = 0 }: { queue?: number }) {
  const say = useText();
  const { label, tone } = states[queue] ?? states[0]!;
  return <Chip tone={tone}>{say(label)}</Chip>;
}
