import CheckIcon from "~icons/material-symbols/check-circle-rounded";
import { useText } from "../../core/ui/useText";
import { Card } from "../../core/ui/widgets/Card";
import { Chip } from "../../core/ui/widgets/Chip";
import { DeckFace, useDeckAccent } from "../../features/decks/deckAccent";
import type { HomeDeckTask } from "../../features/decks/deckStudyPlan";
import { hasCardsLeft } from "../../features/schedule/deckDue";
import { DeckBar } from "./DeckBar";
import { texts } from "./texts";

interface DeckTaskCardProps {
  task: HomeDeckTask;
  onTap: () => void;
}

export function DeckTaskCard({ task, onTap }: DeckTaskCardProps) {
  const say = useText();
  const { text, bar } = useDeckAccent(task.deckId);
  const { target, stats } = task;
  const { answered, available } = stats;
  const isDone = target > 0 && answered >= target && !hasCardsLeft(stats);
  const next =
    (available.review > 0 && texts.due(available.review)) ||
    (available.new > 0 && texts.newCards(available.new)) ||
    (available.learning > 0 && texts.learning(available.learning));
  return (
    <Card onClick={onTap} className="flex min-h-27 flex-col justify-between gap-2.5 p-3">
      <span className="flex items-start gap-2">
        <DeckFace id={task.deckId} className="size-7 rounded-lg text-base" />
        <span className="line-clamp-2 min-w-0 flex-1 break-words pt-0.5 font-bold text-sm">{task.name}</span>
      </span>
      <span className="flex flex-col gap-2">
        <DeckBar
          share={target < 1 ? 1 : answered / target}
          style={isDone ? { backgroundColor: "var(--success)" } : bar}
        />
        <span className="flex flex-wrap items-center justify-between gap-x-2">
          <span className="font-bold text-xs tabular-nums">{say(texts.doneOf(answered, target))}</span>
          {isDone ? (
            <Chip tone="success" icon={<CheckIcon />}>
              {say(texts.completed)}
            </Chip>
          ) : (
            <span className="font-semibold text-muted text-xs tabular-nums" style={next ? text : undefined}>
              {say(next || texts.due(0))}
            </span>
          )}
        </span>
      </span>
    </Card>
  );
}
