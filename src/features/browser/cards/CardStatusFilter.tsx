import type { ReactNode } from "react";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { ChipRow, ChoiceChip } from "../../../core/ui/widgets/Chip";
import { cardStateOf } from "../../schedule/cardStates";
import { cardTexts } from "./cardTexts";

/** Values of a card's `type`. */
const choices: readonly { label: Text; cardType?: number }[] = [
  { label: cardTexts.all },
  { label: cardTexts.newCards, cardType: 0 },
  ...[1, 2, 3].map((cardType) => ({ label: cardStateOf(cardType).label, cardType })),
];

interface CardStatusFilterProps {
  cardType?: number;
  onChange: (cardType?: number) => void;
  /** More filters, shown before the others. */
  children?: ReactNode;
}

/** Filters cards by their state, such as new or learning. */
export function CardStatusFilter({ cardType, onChange, children }: CardStatusFilterProps) {
  const say = useText();
  return (
    <ChipRow label={say(cardTexts.cardStates)}>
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
    </ChipRow>
  );
}
