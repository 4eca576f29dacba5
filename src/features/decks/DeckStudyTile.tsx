import DoneIcon from "~icons/material-symbols/check-circle-rounded";
import ChevronIcon from "~icons/material-symbols/keyboard-arrow-down-rounded";
import MoreIcon from "~icons/material-symbols/more-vert";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import SchoolIcon from "~icons/material-symbols/school-rounded";
import type { AnkiDeckNode } from "../../core/db/buildDeckTree";
import { deckDisplayName } from "../../core/text/deckNames";
import { classes } from "../../core/ui/classes";
import { commonTexts } from "../../core/ui/commonTexts";
import { useText } from "../../core/ui/useText";
import { Button } from "../../core/ui/widgets/Button";
import { Card } from "../../core/ui/widgets/Card";
import { FactLine } from "../../core/ui/widgets/FactLine";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { ProgressBar } from "../../core/ui/widgets/ProgressBar";
import { type DeckDue, hasCardsLeft, masteredPercent } from "../schedule/deckDue";
import { DeckFace } from "./deckAccent";
import { deckKindLabel } from "./deckKindLabel";
import { texts } from "./texts";

interface DeckStudyTileProps {
  node: AnkiDeckNode;
  stats: DeckDue;
  /** Whether to study this deck next. Of all buttons in the list, only its own is prominent. */
  isNext: boolean;
  onOpen: () => void;
  onStudy: () => void;
  onMore: () => void;
  isExpanded: boolean;
  /** `undefined` if the subdecks cannot be shown or hidden, as during a search. */
  onToggle?: () => void;
}

/** A top-level deck, with its due cards and the learner's progress. */
export function DeckStudyTile({
  node,
  stats,
  isNext,
  onOpen,
  onStudy,
  onMore,
  isExpanded,
  onToggle,
}: DeckStudyTileProps) {
  const say = useText();
  const { deck, children } = node;
  const {
    total,
    mastered,
    available: { review: due },
  } = stats;
  const percent = masteredPercent(stats);
  const name = say(deckDisplayName(deck));
  return (
    <Card className="px-3 py-3">
      <div className="flex items-center gap-1">
        <button
          type="button"
          onClick={onOpen}
          className="-m-2 flex min-w-0 flex-1 items-center gap-3 p-2 text-left"
        >
          <DeckFace id={deck.id} className="size-11 rounded-2xl text-2xl" />
          <span className="min-w-0 flex-1">
            <span className="line-clamp-2 font-bold text-base">{name}</span>
            <span className="mt-0.5 block text-muted text-xs">
              {say(deckKindLabel(deck))} · {say(due > 0 ? texts.cardsLeft(due) : texts.cardsInTotal(total))}
            </span>
          </span>
        </button>
        <IconButton
          icon={<MoreIcon />}
          label={say(texts.moreFor(name))}
          onClick={onMore}
          className="-mt-2 -mr-3 self-start text-muted"
        />
      </div>
      <div className="mt-2.5 flex flex-wrap items-center justify-end gap-x-2 gap-y-2">
        <div className="flex-1 basis-36 text-muted text-xs">
          <p className="flex justify-between gap-2">
            {say(texts.overallMastery)}
            <span className="font-bold text-ink tabular-nums">{percent}%</span>
          </p>
          <ProgressBar label={say(texts.overallMastery)} value={percent / 100} className="my-1 h-1.25" />
          <FactLine>{say(texts.deckNumbers(due, mastered, total))}</FactLine>
        </div>
        <StudyButton stats={stats} isNext={isNext} onStudy={onStudy} />
      </div>
      {onToggle && children.length > 0 && (
        <button
          type="button"
          aria-expanded={isExpanded}
          onClick={onToggle}
          className="-mx-3 mt-3 -mb-3 flex min-h-11 w-[calc(100%+1.5rem)] items-center justify-between border-line/60 border-t px-3.5 font-semibold text-muted text-sm"
        >
          {say(texts.subdecks(children.length))}
          <ChevronIcon className={classes("text-xl transition-transform", isExpanded && "rotate-180")} />
        </button>
      )}
    </Card>
  );
}

function StudyButton({ stats, isNext, onStudy }: Pick<DeckStudyTileProps, "stats" | "isNext" | "onStudy">) {
  const say = useText();
  const { total, suspended, available } = stats;
  const { review, toRepeat, new: newCount } = available;
  // The page of an empty deck offers to create the first card.
  if (total < 1) return null;
  if (toRepeat < 1 && newCount < 1) {
    const isSuspended = suspended === total;
    return (
      <span
        className={classes(
          "inline-flex min-h-11 shrink-0 items-center gap-1.5 font-bold text-sm",
          isSuspended ? "text-muted" : "text-success",
        )}
      >
        {!isSuspended && <DoneIcon className="text-lg" />}
        {say(isSuspended ? texts.suspended : texts.allDone)}
      </span>
    );
  }
  // The remaining cards exceed today's limits. At its end, the session offers ways to study more.
  if (!hasCardsLeft(stats))
    return (
      <Button kind="secondary" onClick={onStudy} className="shrink-0 px-3">
        {say(commonTexts.studyMore)}
      </Button>
    );
  // Like the figures beside the button, which do not count cards in learning steps as reviews.
  const isReview = review > 0;
  return (
    <Button
      kind={isNext ? "primary" : "secondary"}
      icon={isReview ? <PlayIcon className="text-lg" /> : <SchoolIcon />}
      onClick={onStudy}
      className="shrink-0 gap-1.5 px-3"
    >
      {say(isReview ? texts.startReview : texts.startStudy)}
    </Button>
  );
}
