import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { cardStateOf } from "../../schedule/cardStates";

/** The state of a card, such as new or learning. */
export function CardStatusBadge({ queue }: { queue?: number }) {
  const say = useText();
  const { label, tone } = cardStateOf(queue);
  return <Chip tone={tone}>{say(label)}</Chip>;
}
