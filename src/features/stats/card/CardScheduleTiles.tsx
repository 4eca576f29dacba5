import CalendarIcon from "~icons/material-symbols/calendar-month-rounded";
import DeckIcon from "~icons/material-symbols/inventory-2-outline-rounded";
import type { AnkiCard } from "../../../core/db/AnkiCard";
import { useAtomValue } from "../../../core/state/atom";
import { presentTimeProvider } from "../../../core/state/todayProvider";
import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { daysUntilDue } from "../../schedule/due";
import { texts } from "./texts";

/** The next review of a card, and its deck. */
export function CardScheduleTiles({ card, deckName }: { card: AnkiCard; deckName: Text }) {
  const say = useText();
  const now = useAtomValue(presentTimeProvider);
  const tiles = [
    { Icon: CalendarIcon, label: texts.nextReview, value: dueText(daysUntilDue(card, now)) },
    { Icon: DeckIcon, label: texts.deck, value: deckName },
  ];
  return (
    <dl className="grid grid-cols-2 gap-3">
      {tiles.map(({ Icon, label, value }) => (
        <Card key={label.en} className="min-w-0 p-3.5">
          <dt className="flex items-center gap-1.5 font-semibold text-brand text-sm">
            <Icon className="shrink-0 text-base" />
            {say(label)}
          </dt>
          <dd className="mt-1 line-clamp-2 font-bold text-base">{say(value)}</dd>
        </Card>
      ))}
    </dl>
  );
}

function dueText(days: number | undefined): Text {
  if (days === undefined) return texts.noSchedule;
  if (days === 0) return texts.dueToday;
  return days === 1 ? texts.tomorrow : texts.inDays(days);
}
