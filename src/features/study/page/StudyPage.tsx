import { useCallback, useDeferredValue, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import type { DeckId } from "../../../core/db/ids";
import { hasAiProvider } from "../../../core/net/hasAiProvider";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { languageOfText } from "../../../core/text/languageOfText";
import { blockDoubleTap, wasButtonTapped } from "../../../core/ui/doubleTap";
import { ErrorBoundary } from "../../../core/ui/ErrorBoundary";
import { FanRatingMenu, type FanRatingOption } from "../../../core/ui/FanRatingMenu";
import { isInert, useInertProps } from "../../../core/ui/inertProps";
import { lazyComponent } from "../../../core/ui/lazyComponent";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useBackHandler } from "../../../core/ui/navigator/useBackHandler";
import { useText } from "../../../core/ui/useText";
import { ErrorView } from "../../../core/ui/widgets/ErrorView";
import { Skeleton } from "../../../core/ui/widgets/Skeleton";
import { StudyFlipCard } from "../../cards/StudyFlipCard";
import { spokenSide } from "../../cards/spokenSide";
import { Rating } from "../../schedule/Rating";
import { guideOffered } from "../guideOffered";
import { ReviewInteractionModeNotifier } from "../ReviewInteractionMode";
import { answerClockProvider } from "../session/answerClockProvider";
import { isFinished } from "../session/DailyCardSessionState";
import type { StudySession } from "../session/dailyCardSession";
import { CardStack, type CardStackHandle } from "./CardStack";
import { GuideOffer } from "./GuideOffer";
import { StudyControls } from "./StudyControls";
import { StudyFinishedView } from "./StudyFinishedView";
import { StudyHeader } from "./StudyHeader";
import type { SwipeAnswerBarHandle } from "./SwipeAnswerBar";
import { ratingOfSwipe } from "./swipeDirection";
import { texts } from "./texts";
import { type CurrentCard, useCurrentCard } from "./useCurrentCard";
import { useStudyKeys } from "./useStudyKeys";

const KnowledgePointPanel = lazyComponent(
  async () => (await import("../../ai/beside/KnowledgePointPanel")).KnowledgePointPanel,
);

interface StudyPageProps {
  session: StudySession;
  deckId?: DeckId;
  title?: string;
}

const fanOptions: readonly FanRatingOption<"hard" | "good" | "easy">[] = [
  { key: "hard", label: texts.fanHard, emoji: "😢", colour: "#fb7185" },
  { key: "good", label: texts.fanGood, emoji: "😐", colour: "#fbbf24" },
  { key: "easy", label: texts.fanEasy, emoji: "😊", colour: "#4ade80" },
];

export function StudyPage({ session, deckId, title }: StudyPageProps) {
  const say = useText();
  const navigator = useNavigator();
  const mode = useAtomValue(ReviewInteractionModeNotifier);
  const answerClock = useAtomValue(answerClockProvider);
  const start = useSetAtom(session.start);
  const hasAi = useAtomValue(hasAiProvider);
  const [knowsGestures, setKnowsGestures] = useAtom(guideOffered);

  const page = useRef<HTMLDivElement>(null);
  const stack = useRef<CardStackHandle>(null);
  const answerBar = useRef<SwipeAnswerBarHandle>(null);
  const [isFanOpen, setFanOpen] = useState(false);
  const inert = useInertProps(isFanOpen);
  const closeFan = () => setFanOpen(false);
  useBackHandler(isFanOpen, closeFan);
  const current = useCurrentCard(session, (direction) => {
    stack.current?.animateOut(direction ?? "left");
    if (direction) answerBar.current?.confirm(direction);
  });
  const { state, item, hand, hasRating, canRateByHand } = current;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these changes the buttons
  useLayoutEffect(() => {
    // Only after a tap on a button. After one on the card, the next touch may be a swipe.
    if (wasButtonTapped()) blockDoubleTap();
  }, [current.showing, hasRating, hand.turns, isFanOpen]);
  // In tap mode, the ratings appear with the answer.
  const canRate = canRateByHand && (mode === "swipe" || hand.isFlipped);
  useStudyKeys({ page, current, canRate, isEnabled: !isFanOpen });

  const elapsedMs = useCallback(() => answerClock.now() - state.shownAt, [answerClock, state.shownAt]);
  const close = () => navigator.back();

  const cardPlace = useRef<HTMLElement>(null);
  const hadFocus = useRef(false);
  // If the focused element has disappeared, the card gets the focus. The next tab stop from there is the
  // buttons.
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these may remove the focused element
  useEffect(() => {
    const holder = document.activeElement;
    // The browser takes the focus from a disabled button only at the next frame.
    if (hadFocus.current && (holder === document.body || isInert(holder) || holder?.matches(":disabled")))
      cardPlace.current?.focus({ preventScroll: true });
  }, [current.showing, hasRating, hand.isFlipped, knowsGestures]);

  if (isFinished(state)) {
    return (
      <StudyFinishedView state={state} onClose={close} onRestart={() => start()} onExtendedStudy={start} />
    );
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only notices that the page had the focus
    <div
      ref={page}
      onFocus={() => {
        hadFocus.current = true;
      }}
      className="h-full"
    >
      <div
        {...inert}
        // With the keyboard open, a small phone only has room for the question and the answer.
        className="flex h-full flex-col bg-page pt-[env(safe-area-inset-top)] [@media(max-height:27rem)]:has-[form]:[&_:is(header,aside)]:hidden"
      >
        <StudyHeader current={current} deckId={deckId} title={title} elapsedMs={elapsedMs} onClose={close} />
        <main
          ref={cardPlace}
          tabIndex={-1}
          className="relative z-1 mx-auto flex min-h-0 w-full max-w-3xl flex-1 flex-col gap-2 px-4 pt-3 pb-2 outline-none [container-type:size] has-data-open-answer:[--card-least:11rem] has-data-open-answer:[--card-room:30rem]"
        >
          {item && !state.isPreview && (
            <GuideOffer isDue={canRate && mode === "swipe" && state.currentIndex === 0} />
          )}
          {state.error !== undefined && !item ? (
            <ErrorView error={state.error} onRetry={() => start()} />
          ) : state.isLoading ? (
            <Skeleton className="h-full" />
          ) : (
            <div className="min-h-[min(var(--card-least,9rem),100%)] flex-1 basis-0">
              <CardStack
                ref={stack}
                items={state.queue}
                index={state.currentIndex}
                progressIn={page}
                canSwipe={mode === "swipe" && (canRateByHand || hasRating)}
                hasSwipeHints={!hasRating}
                onSwipe={(direction) => {
                  if (!knowsGestures) setKnowsGestures(true);
                  return current.answer({ rating: ratingOfSwipe[direction], source: "swipe" }, direction);
                }}
              >
                {(shown, { isOnTop, index }) => {
                  const { checked, isFlipped, picked } = current.handOf(index);
                  return (
                    <StudyFlipCard
                      item={shown}
                      typedAnswer={checked}
                      isFlipped={isFlipped}
                      isLive={isOnTop}
                      isTrialPreview={state.isPreview}
                      hasStar={!state.isPreview}
                      onTap={current.asksForAnswer ? undefined : current.flip}
                      hasAnswerBar
                      picked={picked}
                      onOptionSelected={current.pickOption}
                    />
                  );
                }}
              </CardStack>
            </div>
          )}
          {item && hasAi && !state.isPreview && (
            // Hidden if there is only room for the card.
            <div className="flex min-h-0 flex-col [@container(max-height:15rem)]:hidden">
              {/* The card can be studied without the panel, whose code may not arrive in a weak network. */}
              <ErrorBoundary key={current.showing} fallback={() => null}>
                <KnowledgePointPanel item={item} isBack={hand.isFlipped} />
              </ErrorBoundary>
            </div>
          )}
        </main>
        <StudyControls
          swipeBar={answerBar}
          current={current}
          canRate={canRate}
          elapsedMs={elapsedMs}
          onMoreRatings={() => setFanOpen(true)}
          isHidden={isFanOpen}
        />
        <SpokenCard current={current} />
      </div>
      {isFanOpen && (
        <FanRatingMenu
          label={say(texts.moreRatings)}
          options={fanOptions}
          onDismissed={closeFan}
          onSelected={(key) => {
            closeFan();
            void current.answer({ rating: Rating[key], source: "fanMenu" });
          }}
        />
      )}
    </div>
  );
}

/** Announces the visible side of the card to screen readers, once it is rendered. */
function SpokenCard({ current }: { current: CurrentCard }) {
  const say = useText();
  const { item, hand } = useDeferredValue(current);
  const spoken = useMemo(() => {
    const answered = hand.checked === undefined ? item : item?.withTypedAnswer(hand.checked);
    return answered ? spokenSide(answered, hand.isFlipped, say) : "";
  }, [item, hand, say]);
  return (
    <p aria-live="polite" className="sr-only">
      {hand.isRight !== undefined && <span>{say(hand.isRight ? texts.right : texts.wrong)} </span>}
      <span lang={languageOfText(spoken)}>{spoken}</span>
    </p>
  );
}
