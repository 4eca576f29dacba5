import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { type Rating, ratings } from "../schedule/Rating";
import { ratingLooks } from "../schedule/ratingLooks";

interface RatingButtonsProps {
  /** When the card would come back after each rating. */
  intervals: Record<Rating, Text>;
  onRate: (rating: Rating) => void;
  /** Keeps its place, so that the card does not change its height when it turns. */
  isHidden?: boolean;
}

export function RatingButtons({ intervals, onRate, isHidden }: RatingButtonsProps) {
  const say = useText();
  return (
    <div className={classes("grid grid-cols-4 gap-2", isHidden && "invisible")}>
      {ratings.map((rating) => (
        <button
          key={rating}
          type="button"
          onClick={() => onRate(rating)}
          className={`flex min-h-14 flex-col items-center justify-center gap-0.5 rounded-2xl px-1 py-2 transition duration-150 active:scale-95 ${ratingLooks[rating].button}`}
        >
          <span className="font-bold text-sm">{say(ratingLooks[rating].label)}</span>
          <span className="text-xs opacity-80">{say(intervals[rating])}</span>
        </button>
      ))}
    </div>
  );
}
