import type { Text } from "../../../core/text/Text";
import { useText } from "../../../core/ui/useText";
import { type Rating, ratings } from "../../schedule/Rating";
import { ratingLooks } from "../../schedule/ratingLooks";

interface RatingButtonsProps {
  /** When the card is due again after each rating. Missing if ratings are not stored. */
  intervals?: Record<Rating, Text>;
  onRate: (rating: Rating) => void;
}

export function RatingButtons({ intervals, onRate }: RatingButtonsProps) {
  const say = useText();
  return (
    <div className="grid flex-1 grid-cols-4 gap-1.5">
      {ratings.map((rating) => (
        <button
          key={rating}
          type="button"
          onClick={() => onRate(rating)}
          className={`flex min-h-14 flex-col items-center justify-center gap-0.5 rounded-2xl px-1 py-2 transition duration-150 active:scale-95 ${ratingLooks[rating].button}`}
        >
          <span className="font-bold text-sm">{say(ratingLooks[rating].label)}</span>
          {intervals && <span className="text-xs">{say(intervals[rating])}</span>}
        </button>
      ))}
    </div>
  );
}
