import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { cardStateOf } from "../../schedule/cardStates";

/** How far a card has come, by its queue. */
export function CardStatusBadge({ queue }: { queue?: number }) {
  const say = useText();
  const { label, tone } = cardStateOf(queue);
  return <Chip tone={tone}>{say(label)}</Chip>;
}
