import { useEffect, useMemo, useState } from "react";
import StarredIcon from "~icons/material-symbols/kid-star";
import StarIcon from "~icons/material-symbols/kid-star-outline";
import { splitTags } from "../../core/db/tags";
import { classes } from "../../core/ui/classes";
import { isDoubleTap } from "../../core/ui/doubleTap";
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
  /** The answer typed outside the card, to compare it on the back. Without it, the card has input fields. */
  typedAnswer?: string;
  /** Called for a tap on anything that is not interactive itself. */
  onTap?: () => void;
  /**
   * Only set in study: whether this is the current card. Its visible side plays its sounds if the deck's
   * options say so. All other cards are silent.
   */
  isLive?: boolean;
  isTrialPreview?: boolean;
  /** Whether the learner can star the card. It has to be in the collection. */
  hasStar?: boolean;
  /** Whether to hide the header, for small places. */
  isBare?: boolean;
}

/** A card that flips between its two sides. Use the card's id as `key`. */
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
  // Renders the back while the learner thinks, so that the card flips without a delay.
  const [hasBack, setHasBack] = useState(isFlipped);
  useEffect(() => {
    if (!isLive || hasBack) return;
    const timer = setTimeout(() => setHasBack(true), 120);
    return () => clearTimeout(timer);
  }, [isLive, hasBack]);

  const tap = () => {
    // The second tap of a double tap would flip the card back.
    if (!isDoubleTap()) onTap?.();
  };

  const [inputText, setInputText] = useState("");
  const answer = typedAnswer ?? inputText;
  const itemWithAnswer = useMemo(() => (answer ? item.withTypedAnswer(answer) : item), [item, answer]);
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
          ? // The back fades in over the front. If both were translucent, the next card would show through.
            { opacity: isBack && !isFlipped ? 0 : 1 }
          : {
              transform: `rotateY(${(isBack ? 180 : 0) - (isFlipped ? 180 : 0)}deg)`,
              // Some browsers draw without 3D. There, this side would appear mirrored on top of the other.
              visibility: isFlipped === isBack ? "visible" : "hidden",
            }
      }
    >
      {!isBare && <CardHeader {...{ item, isTrialPreview, isBack }} star={hasStar ? star : undefined} />}
      <div className="min-h-0 flex-1">
        <AnkiCardViewer
          {...answering}
          sides={(isBack ? itemWithAnswer : item).rendered}
          onTypedAnswer={setInputText}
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
    // Pages turn in another way. If a new template changed it on the same elements, this would be animated, and
    // show the answer.
    <div key={String(item.usesWebView)} className="relative h-full" style={{ perspective: "1200px" }}>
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
        {/* Next to large text, a long chip is truncated, so that it does not cover the name of the side. */}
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
