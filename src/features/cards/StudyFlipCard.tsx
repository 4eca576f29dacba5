import { useEffect, useMemo, useState } from "react";
import StarredIcon from "~icons/material-symbols/kid-star";
import StarIcon from "~icons/material-symbols/kid-star-outline";
import { splitTags } from "../../core/db/tags";
import { classes } from "../../core/ui/classes";
import { isSecondTap } from "../../core/ui/secondTap";
import { useText } from "../../core/ui/useText";
import { Chip } from "../../core/ui/widgets/Chip";
import { IconButton } from "../../core/ui/widgets/IconButton";
import { TagChip } from "../../core/ui/widgets/TagChip";
import { AnkiCardViewer, type AnkiCardViewerProps } from "../render/view/AnkiCardViewer";
import { cardStateOf } from "../schedule/cardStates";
import { cardSideLabel } from "./cardSideLabel";
import type { DailyCardItem } from "./DailyCardItem";
import { texts } from "./texts";
import { type Star, useStar } from "./useStar";

interface StudyFlipCardProps
  extends Pick<AnkiCardViewerProps, "hasAnswerBar" | "picked" | "onOptionSelected"> {
  item: DailyCardItem;
  isFlipped: boolean;
  /** What was typed beside the card, for the comparison on its back. Otherwise the card has fields of its own. */
  typedAnswer?: string;
  /** A tap on the card that nothing in it has a use for. */
  onTap?: () => void;
  /**
   * In study, whether this is the card in hand: its side in view plays its sounds, where the deck's options want it, and
   * all other cards are silent.
   */
  isLive?: boolean;
  isTrialPreview?: boolean;
  /** The learner can star the card: it lies in the collection. */
  hasStar?: boolean;
  /** Only the card itself, where there is little room. */
  isBare?: boolean;
}

/** A card that turns between its two sides. Give it the card's id as `key`. */
export function StudyFlipCard({
  item,
  isFlipped,
  typedAnswer,
  onTap,
  isLive,
  isTrialPreview,
  hasStar,
  isBare,
  ...answering
}: StudyFlipCardProps) {
  // The back is drawn while the learner thinks, so that the card turns at once.
  const [hasBack, setHasBack] = useState(isFlipped);
  useEffect(() => {
    if (!isLive || hasBack) return;
    const timer = setTimeout(() => setHasBack(true), 120);
    return () => clearTimeout(timer);
  }, [isLive, hasBack]);

  const tap = () => {
    // Turned by the first half of a double tap, it would turn back.
    if (!isSecondTap()) onTap?.();
  };

  const [typed, setTyped] = useState("");
  const answer = typedAnswer ?? typed;
  const answered = useMemo(() => (answer ? item.withTypedAnswer(answer) : item), [item, answer]);
  const star = useStar(item.card);

  const face = (isBack: boolean) => (
    <div
      inert={isFlipped !== isBack}
      aria-hidden={isFlipped !== isBack}
      className={classes(
        "absolute inset-0 flex flex-col overflow-hidden rounded-[1.25rem] border border-line/60 bg-surface shadow-card",
        item.usesWebView
          ? "transition-opacity duration-300"
          : "[backface-visibility:hidden] transition-[transform,visibility] duration-400 ease-[cubic-bezier(0.645,0.045,0.355,1)]",
      )}
      style={
        item.usesWebView
          ? // The back comes over the front. Were both half there, the next card would be seen through them.
            { opacity: isBack && !isFlipped ? 0 : 1 }
          : {
              transform: `rotateY(${(isBack ? 180 : 0) - (isFlipped ? 180 : 0)}deg)`,
              // Some browsers draw without depth: there it would lie over the other side, mirrored.
              visibility: isFlipped === isBack ? "visible" : "hidden",
            }
      }
    >
      {!isBare && <CardHeader {...{ item, isTrialPreview, isBack }} star={hasStar ? star : undefined} />}
      <div className="min-h-0 flex-1">
        <AnkiCardViewer
          {...answering}
          sides={(isBack ? answered : item).rendered}
          onTypedAnswer={setTyped}
          isAnswerSide={isBack}
          cardOrdinal={item.card.ord}
          mode={item.usesWebView ? "webview" : "native"}
          cardCss={item.css}
          autoPlay={isLive !== undefined && item.autoplay}
          isInView={isLive !== false && isFlipped === isBack}
          replayq={item.replayQuestion}
          onTap={onTap && tap}
          padding={isBare ? "1rem 1.125rem" : "0.25rem 1.125rem 1.25rem"}
        />
      </div>
    </div>
  );

  return (
    <div className="relative h-full" style={{ perspective: "1200px" }}>
      {face(false)}
      {(hasBack || isFlipped) && face(true)}
    </div>
  );
}

interface CardHeaderProps extends Pick<StudyFlipCardProps, "item" | "isTrialPreview"> {
  isBack: boolean;
  star?: Star;
}

function CardHeader({ item: { card, note, notetype }, isBack, isTrialPreview, star }: CardHeaderProps) {
  const say = useText();
  const { short, tone } = cardStateOf(card.queue);
  const tags = isBack ? splitTags(note.tags).slice(0, 2) : [];
  return (
    <header className="@container flex min-h-11 shrink-0 items-center gap-1.5 pr-2 pl-4.5">
      <span className="shrink-0 font-bold text-muted text-xs tracking-wider">
        {say(cardSideLabel(notetype, isBack))}
      </span>
      <span className="flex min-w-0 flex-1 items-center justify-end gap-1.5 pr-2">
        <span className="flex min-w-0 gap-1.5 @max-[16rem]:hidden">
          {tags.map((tag) => (
            <TagChip key={tag} tag={tag} />
          ))}
        </span>
        {/* Next to large text, the long one is cut rather than laid over the side's name. */}
        <span className={classes("flex", isTrialPreview ? "min-w-0" : "shrink-0")}>
          <Chip tone={isTrialPreview ? "neutral" : tone}>
            {say(isTrialPreview ? texts.trialPreview : short)}
          </Chip>
        </span>
      </span>
      {star && (
        <IconButton
          icon={star.isOn ? <StarredIcon /> : <StarIcon />}
          label={say(texts.star)}
          aria-pressed={star.isOn}
          onClick={star.toggle}
          className={classes("-ml-2 text-xl", star.isOn ? "text-amber" : "text-muted")}
        />
      )}
    </header>
  );
}
