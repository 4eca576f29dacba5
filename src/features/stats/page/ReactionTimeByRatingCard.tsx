import type { ReactNode } from "react";
import AgainIcon from "~icons/material-symbols/replay-rounded";
import HardIcon from "~icons/material-symbols/sentiment-dissatisfied-outline-rounded";
import GoodIcon from "~icons/material-symbols/sentiment-satisfied-outline-rounded";
import EasyIcon from "~icons/material-symbols/sentiment-very-satisfied-outline-rounded";
import TimerIcon from "~icons/material-symbols/timer-outline-rounded";
import { shareOf } from "../../../core/ui/painters/plotOf";
import { useText } from "../../../core/ui/useText";
import { Card } from "../../../core/ui/widgets/Card";
import { Rating, ratings } from "../../schedule/Rating";
import { ratingLooks } from "../../schedule/ratingLooks";
import { inSeconds } from "../figures";
import { ratingTexts } from "../ratingTexts";
import type { StudyStats } from "../StudyStats";
import { ChartHead } from "./ChartHead";
import { texts } from "./texts";

const icons: Record<Rating, ReactNode> = {
  [Rating.again]: <AgainIcon />,
  [Rating.hard]: <HardIcon />,
  [Rating.good]: <GoodIcon />,
  [Rating.easy]: <EasyIcon />,
};

export function ReactionTimeByRatingCard({ reactionTimeByEase }: StudyStats) {
  const say = useText();
  const longest = Math.max(...reactionTimeByEase);
  return (
    <Card>
      <ChartHead icon={<TimerIcon />} title={texts.reactionByRating} />
      <ul className="@container flex flex-col gap-3 text-sm">
        {ratings.map((rating) => {
          const time = reactionTimeByEase[rating - 1] ?? 0;
          return (
            <li key={rating} className="flex items-center gap-2">
              <span
                aria-hidden
                className="@max-[13rem]:hidden shrink-0 text-lg"
                style={{ color: ratingLooks[rating].colour }}
              >
                {icons[rating]}
              </span>
              <span className="w-16 shrink-0 text-muted">{say(ratingTexts[rating])}</span>
              <span className="h-4 min-w-8 flex-1 overflow-hidden rounded-full bg-raised">
                <span
                  className="block h-full rounded-full"
                  style={{
                    width: `${shareOf(time, longest) * 100}%`,
                    background: ratingLooks[rating].colour,
                  }}
                />
              </span>
              <span className="w-11 shrink-0 text-right font-semibold tabular-nums">{inSeconds(time)}</span>
            </li>
          );
        })}
      </ul>
    </Card>
  );
}
