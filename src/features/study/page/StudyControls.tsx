import type { Ref } from "react";
import { useAtomValue } from "../../../core/state/atom";
import { clockProvider } from "../../../core/state/services";
import { bottomControls } from "../../../core/ui/bottomControls";
import { classes } from "../../../core/ui/classes";
import { previewRatings } from "../../schedule/nextReview";
import { Rating, ratings } from "../../schedule/Rating";
import { ratingLooks } from "../../schedule/ratingLooks";
import type { Card } from "../../schedule/Scheduler";
import { ReviewInteractionModeNotifier } from "../ReviewInteractionMode";
import { isRecorded } from "../session/DailyCardSessionState";
import { AnswerBar, type AnswerBarProps } from "./AnswerBar";
import { formatIntervalLabel } from "./formatIntervalLabel";
import { RatingButtons } from "./RatingButtons";
import { SwipeAnswerBar, type SwipeAnswerBarHandle } from "./SwipeAnswerBar";
import { TapDelay } from "./TapDelay";
import { ThinkingTimer } from "./ThinkingTimer";
import { TurnButton } from "./TurnButton";
import { TypeAnswerBar } from "./TypeAnswerBar";
import { texts } from "./texts";
import type { CurrentCard } from "./useCurrentCard";
import { useEarlyInput } from "./useEarlyInput";

interface StudyControlsProps {
  current: CurrentCard;
  canRate: boolean;
  /** Since the card was shown. */
  elapsedMs: () => number;
  onMoreRatings: () => void;
  /** Hidden controls still take up their space. */
  isHidden: boolean;
  swipeBar: Ref<SwipeAnswerBarHandle>;
}

/** On a phone in landscape, two rows of buttons would hide the card. They still wrap if the text is large. */
const oneRowIfLow =
  "[@media(max-height:27rem)]:flex-row [@media(max-height:27rem)]:flex-wrap [@media(max-height:27rem)]:items-center [@media(max-height:27rem)]:*:w-auto [@media(max-height:27rem)]:*:grow";

/** The controls for the current card, below it. */
export function StudyControls({
  current,
  canRate,
  elapsedMs,
  onMoreRatings,
  isHidden,
  swipeBar,
}: StudyControlsProps) {
  const mode = useAtomValue(ReviewInteractionModeNotifier);
  const clock = useAtomValue(clockProvider);
  const { state, item, hand, hasRating } = current;
  // Each of these changes the buttons.
  const isEarly = useEarlyInput([current.showing, hasRating, hand.turns].join());
  if (!item || state.isLoading) return null;
  const rate = (rating: Rating) => void current.answer({ rating, source: "bottomBar" });
  return (
    <footer
      ref={bottomControls}
      // Such a tap was meant for the button that was there before, and might rate a card that nobody has seen.
      onClickCapture={(event) => isEarly(event) && event.stopPropagation()}
      className={classes(
        "mx-auto flex w-full max-w-3xl shrink-0 flex-col gap-2.5 px-4 pb-[max(0.875rem,env(safe-area-inset-bottom))] transition-opacity duration-200",
        isHidden && "opacity-0",
        canRate && mode === "swipe" && oneRowIfLow,
      )}
    >
      {(current.asksForTyping || (hand.typed.length > 0 && !hand.isFlipped)) && (
        <TypeAnswerBar
          isChecked={!current.asksForTyping}
          blanks={current.blanks}
          answers={hand.typed}
          onChange={current.type}
          onCheck={current.checkAnswer}
          onGiveUp={current.giveUp}
        />
      )}
      {canRate && mode === "tap" ? (
        <div className="@container relative flex items-center gap-1.5">
          {/* Hidden if the ratings need the space: a tap on the card does the same. */}
          <span className="@max-[16rem]:hidden">
            <TurnButton isFlipped onTap={current.flip} />
          </span>
          <RatingButtons
            intervals={isRecorded(state) ? intervalsOf(item, clock.now()) : undefined}
            onRate={rate}
          />
          {/* Two thumbs may turn the card and tap "Show Answer" at once. */}
          <TapDelay ms={200} />
        </div>
      ) : (
        <AnswerBar
          onPrevious={current.previous}
          onNext={current.next}
          step={nextStep(current, isEarly)}
          turn={hasRating ? { isFlipped: hand.isFlipped, onTap: current.flip } : undefined}
        />
      )}
      {canRate && mode === "swipe" && (
        <SwipeAnswerBar
          ref={swipeBar}
          onForgot={() => rate(Rating.again)}
          onRemembered={() => rate(Rating.good)}
          onCentre={onMoreRatings}
          isFlipped={hand.isFlipped}
          centre={<ThinkingTimer key={current.showing} elapsedMs={elapsedMs} />}
        />
      )}
    </footer>
  );
}

/** Where "Next" was, "I don't know" waits this long: impatient learners press "Next" again. */
const giveUpDelayMs = 600;

/** The large button shows or checks the answer, or goes to the next card. */
function nextStep(current: CurrentCard, isEarly: ReturnType<typeof useEarlyInput>): AnswerBarProps["step"] {
  const { asksForTyping, asksForPick, hand, item, state, hasRating } = current;
  if (asksForTyping) return { label: texts.checkAnswer, onTap: current.checkAnswer };
  if (current.confirmChoice) return { label: texts.checkAnswer, onTap: current.confirmChoice };
  if (asksForPick)
    return {
      label: texts.dontKnow,
      kind: "secondary",
      // The cover only catches taps. Clicks by keyboards and screen readers have no `detail`.
      onTap: ({ detail, timeStamp }) => {
        if (detail > 0 || !isEarly({ timeStamp: timeStamp - giveUpDelayMs })) void current.giveUp();
      },
      cover: <TapDelay key={current.showing} ms={giveUpDelayMs} />,
    };
  const rating = item && state.ratings.get(item.card.id);
  if (hasRating && rating && current.next)
    return { label: texts.next, detail: texts.rated(ratingLooks[rating].label), onTap: current.next };
  return hand.isFlipped
    ? { label: texts.showQuestion, kind: "secondary", onTap: current.flip }
    : { label: texts.showAnswer, onTap: current.flip };
}

function intervalsOf(item: Parameters<typeof previewRatings>[0], now: number) {
  const cards = previewRatings(item, now);
  const label = ({ interval, due }: Card) =>
    formatIntervalLabel(interval === undefined ? due - now : interval * 86_400_000);
  return Object.fromEntries(ratings.map((rating) => [rating, label(cards[rating])])) as Record<
    Rating,
    ReturnType<typeof label>
  >;
}
