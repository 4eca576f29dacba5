import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import type { HomeCourseProgress } from "../../features/decks/deckStudyPlan";
import { learntPercent } from "../../features/schedule/deckDue";
import { DeckBar } from "./DeckBar";
import { deckAccent } from "./deckAccent";
import { texts } from "./texts";

interface HomeCourseRowProps {
  course: HomeCourseProgress;
  onTap: () => void;
}

export function HomeCourseRow({ course, onTap }: HomeCourseRowProps) {
  const say = useText();
  const { Icon, tile, text, bar } = deckAccent(course.position);
  const { learnt, total, available } = course.stats;
  const percent = learntPercent(course.stats);
  const isDue = available.review > 0;
  return (
    <Card onClick={onTap} className="@container flex items-center gap-3 p-3">
      <span
        aria-hidden
        className="@max-[16rem]:hidden flex size-11 shrink-0 items-center justify-center rounded-xl text-2xl"
        style={{ ...tile, ...text }}
      >
        <Icon />
      </span>
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 break-words font-bold text-base">{course.name}</span>
        <span className="mt-0.5 mb-2 flex flex-wrap gap-x-2 text-muted text-xs tabular-nums">
          {say(texts.learned(learnt, total))}
          <span className="font-semibold" style={text}>
            {say(isDue ? texts.courseDue(available.review) : texts.courseGoesOn)}
          </span>
        </span>
        <DeckBar share={percent / 100} style={bar} />
      </span>
      <span className="flex shrink-0 flex-col items-end gap-1.5" style={text}>
        <span className="font-black text-xs tabular-nums">{percent}%</span>
        <span className="rounded-full px-3 py-1 font-bold text-xs" style={tile}>
          {say(isDue ? texts.review : texts.continue)}
        </span>
      </span>
    </Card>
  );
}
