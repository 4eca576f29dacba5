import type { ReactNode } from "react";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { ChoiceChip } from "../../../core/ui/widgets/Chip";
import { cardStateOf } from "../../study/schedule/cardStates";
import { cardTexts } from "./cardTexts";

/** By the `type` of a card. */
const choices: readonly { label: Text; cardType?: number }[] = [
  { label: cardTexts.all },
  { label: cardTexts.newCards, cardType: 0 },
  ...[1, 2, 3].map((cardType) => ({ label: cardStateOf(cardType).label, cardType })),
];

interface CardStatusFilterProps {
  cardType?: number;
  onChange: (cardType?: number) => void;
  /** Further filters, before the others. */
  children?: ReactNode;
}

/** Lists all cards, or those that have come equally far. */
export function CardStatusFilter({ cardType, onChange, children }: CardStatusFilterProps) {
  const say = useText();
  return (
    <fieldset
      aria-label={say(cardTexts.cardStates)}
      className="-mx-4 flex min-w-0 gap-2 overflow-x-auto px-4 py-0.5 [scrollbar-width:none]"
    >
      {children}
      {choices.map((choice) => (
        <ChoiceChip
          key={choice.label.en}
          selected={choice.cardType === cardType}
          onTap={() => onChange(choice.cardType)}
        >
          {say(choice.label)}
        </ChoiceChip>
      ))}
    </fieldset>
  );
}
