import { useText } from "../../core/ui/useText";
import { type Rating, ratings } from "../schedule/Rating";
import { ratingLooks } from "../schedule/ratingLooks";
import { inPercent } from "./figures";
import { RingChart } from "./RingChart";
import { texts } from "./texts";

export function RatingDistributionChart({ answers }: { answers: Readonly<Record<Rating, number>> }) {
  const say = useText();
  if (ratings.every((rating) => answers[rating] === 0))
    return <p className="py-3 text-center text-muted text-sm">{say(texts.noRatings)}</p>;
  return (
    <RingChart
      slices={ratings.map((rating) => ({ ...ratingLooks[rating], count: answers[rating] }))}
      totalLabel={texts.evaluations}
      formatFigure={(count, total) => `${count} (${inPercent(count / total, 0)})`}
      thickness={21}
      gap={3}
    />
  );
}
