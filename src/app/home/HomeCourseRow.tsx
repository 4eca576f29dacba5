import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { DeckFace, useDeckAccent } from "../../features/decks/deckAccent";
import type { HomeCourseProgress } from "../../features/decks/deckStudyPlan";
import { learntPercent } from "../../features/schedule/deckDue";
import { DeckBar } from "./DeckBar";
import { texts } from "./texts";

interface HomeCourseRowProps {
  course: HomeCourseProgress;
  onTap: () => void;
}

export function HomeCourseRow({ course, onTap }: HomeCourseRowProps) {
  const say = useText();
  const { tile, text, bar } = useDeckAccent(course.deckId);
  const { learnt, total, available, remaining } = course.stats;
  const percent = learntPercent(course.stats);
  const isDue = available.review > 0;
  return (
    <Card onClick={onTap} className="@container flex items-center gap-3 p-3">
      <DeckFace id={course.deckId} className="@max-[16rem]:hidden size-11 rounded-xl text-2xl" />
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
          {say(remaining.review > 0 ? texts.review : texts.continue)}
        </span>
      </span>
    </Card>
  );
}
