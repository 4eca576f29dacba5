import ReviewsIcon from "~icons/material-symbols/analytics-outline-rounded";
import CalendarIcon from "~icons/material-symbols/calendar-month-rounded";
import LapsesIcon from "~icons/material-symbols/replay-rounded";
import EaseIcon from "~icons/material-symbols/speed-rounded";
import type { AnkiCard } from "../../../core/db/AnkiCard";
import { useText } from "../../../core/ui/useText";
import { FigureGrid, FigureTile } from "../FigureTile";
import { texts } from "./texts";

interface CardMetricGridProps {
  card: AnkiCard;
  /** Reviews in the card's log. 0 for imported cards without a log. */
  loggedReviews: number;
}

export function CardMetricGrid({ card, loggedReviews }: CardMetricGridProps) {
  const say = useText();
  const { ivl, factor, lapses } = card;
  const reviews = loggedReviews || card.reps;
  return (
    <FigureGrid>
      <FigureTile
        icon={<CalendarIcon />}
        look="bg-brand-soft text-brand"
        label={say(texts.interval)}
        unit={say(texts.days(ivl))}
      >
        {ivl}
      </FigureTile>
      <FigureTile icon={<EaseIcon />} look="bg-teal-soft text-teal" label={say(texts.easeFactor)}>
        {factor < 1 ? say(texts.usual) : `${(factor / 10).toFixed(0)}%`}
      </FigureTile>
      <FigureTile
        icon={<LapsesIcon />}
        look="bg-danger-soft text-danger"
        label={say(texts.lapses)}
        unit={say(texts.times(lapses))}
      >
        {lapses}
      </FigureTile>
      <FigureTile
        icon={<ReviewsIcon />}
        look="bg-success-soft text-success"
        label={say(texts.totalReviews)}
        unit={say(texts.times(reviews))}
      >
        {reviews}
      </FigureTile>
    </FigureGrid>
  );
}
