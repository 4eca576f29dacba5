import type { ReactNode } from "react";
import { useText } from "../../../core/ui/useText";
import { ChoiceChip } from "../../../core/ui/widgets/Chip";
import { cardTexts } from "./cardTexts";

/** By the `type` of a card. */
const choices = [
  { label: cardTexts.all },
  { label: cardTexts.newCards, cardType: 0 },
  { label: cardTexts.learning, cardType: 1 },
  { label: cardTexts.review, cardType: 2 },
  { label: cardTexts.relearning, cardType: 3 },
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
