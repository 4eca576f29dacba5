import { useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import type { ChoiceOptionSegment } from "../../render/contentTokens";
import { isRightChoice } from "../../render/isRightChoice";
import { waitForCardSounds } from "../../render/view/media/AutoplayQueue";
import { nothingPicked, type PickedOptions } from "../../render/view/media/CardSideContext";
import { Rating } from "../../schedule/Rating";
import { answerFeedbackProvider } from "../session/answerFeedbackProvider";
import {
  canSkip,
  currentItem,
  isRated,
  nextCard,
  previousCard,
  showingAt,
} from "../session/DailyCardSessionState";
import type { StudySession } from "../session/dailyCardSession";
import { type CardAnswer, rateCard } from "../session/rateCard";
import { choiceWithAnswer } from "./choiceWithAnswer";
import { type SwipeDirection, swipeOfRating } from "./swipeDirection";
import { texts } from "./texts";
import { checkTypedAnswers, typeInBlanks } from "./typeInBlanks";

/** What the learner has done with one card. */
export interface Hand {
  isFlipped: boolean;
  /** One text for each blank. */
  typed: readonly string[];
  /** The typed text once it was checked, for the comparison on the back. */
  checked?: string;
  picked: PickedOptions;
  /** Whether the given answer was right, where the card itself judges it. */
  isRight?: boolean;
  /**
   * Whether the learner has to rate the card, since they have seen the answer. The time limit no longer
   * applies, and an edit that adds a known answer to the card does not ask for it.
   */
  isLeftToLearner: boolean;
  /**
   * How often the learner has turned the card. If it turns by itself after an automatic rating, the buttons
   * stay the same, so that does not count.
   */
  turns: number;
}

const freshHand: Hand = {
  isFlipped: false,
  typed: [],
  picked: nothingPicked,
  isLeftToLearner: false,
  turns: 0,
};

/** The delay after which a card turns by itself once it was rated automatically. */
const verdictMs = 700;

/**
 * State and actions of the current card. `animateOut` moves it off the screen, in the direction of its
 * rating.
 */
export function useCurrentCard(session: StudySession, animateOut: (direction?: SwipeDirection) => void) {
  const [state, change] = useAtom(session.state);
  const rateInSession = useSetAtom(rateCard);
  const feedback = useAtomValue(answerFeedbackProvider);
  // Only the card that flies off keeps its state. Any other one starts anew when it is shown.
  const [hands, setHands] = useState<Readonly<Record<string, Hand>>>({});
  const verdictTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const cancelVerdict = () => {
    clearTimeout(verdictTimer.current);
    verdictTimer.current = undefined;
  };

  const item = currentItem(state);
  /** Renders the next step right after the rating. React may do other work first, while the learner waits. */
  const rate = async (cardAnswer: CardAnswer, proceed: () => void): Promise<boolean> => {
    const isStored = await rateInSession(session, { ...cardAnswer, cardId: item?.card.id });
    if (isStored) flushSync(proceed);
    return isStored;
  };
  const showing = showingAt(state.queue, state.currentIndex);
  const hand = hands[showing] ?? freshHand;
  const hasRating = isRated(state);
  /** For work after a delay: the learner may have moved on meanwhile. */
  const latest = useRef({ showing, hand, hasRating });
  latest.current = { showing, hand, hasRating };
  const choice = useMemo(() => item && choiceWithAnswer(item), [item]);
  const blanks = useMemo(() => (item ? typeInBlanks(item) : []), [item]);
  const isOpen = !hasRating && !hand.isLeftToLearner;
  const asksForTyping = isOpen && blanks.length > 0;
  const asksForPick = isOpen && choice !== undefined;
  const asksForAnswer = asksForTyping || asksForPick;
  const picksSeveral = choice !== undefined && choice.options.filter((option) => option.isCorrect).length > 1;

  const update = (part: Partial<Hand>) =>
    setHands((now) => ({ ...now, [showing]: { ...(now[showing] ?? freshHand), ...part } }));

  // Closes the phone's keyboard. A focused button keeps the focus, for learners who use a real keyboard.
  const leaveKeyboard = () => document.querySelector<HTMLElement>("input:focus")?.blur();

  const turnAfterVerdict = () => {
    cancelVerdict();
    const timer = setTimeout(async () => {
      if (item?.options.waitForAudio) await waitForCardSounds();
      if (verdictTimer.current === timer) update({ isFlipped: true });
    }, verdictMs);
    verdictTimer.current = timer;
  };

  const moveOn = (direction?: SwipeDirection) => {
    cancelVerdict();
    setHands({ [showing]: hand });
    animateOut(direction);
    change(nextCard);
  };

  const stepBack = () => {
    cancelVerdict();
    setHands({});
    change(previousCard);
  };

  const turn = (part: Partial<Hand> = {}) => {
    cancelVerdict();
    leaveKeyboard();
    feedback.flip();
    update({ isFlipped: !hand.isFlipped, turns: hand.turns + 1, ...part });
  };

  /** Called at the end of the time limit. Turns the card without rating it. */
  const endTime = async () => {
    if (item?.options.waitForAudio) await waitForCardSounds();
    const now = latest.current;
    if (now.showing === showing && !now.hasRating && !now.hand.isLeftToLearner)
      turn({ isFlipped: true, isLeftToLearner: true });
  };

  /** Shows the answer and rates the card as "again": the learner did not know it. */
  const giveUp = async () => {
    if (!asksForAnswer) return;
    const source = asksForPick ? "choiceTap" : "typeAnswer";
    await rate({ rating: Rating.again, source, isCorrect: false }, () => turn({ isFlipped: true }));
  };

  /** Rates the card, once each time it is shown, and goes to the next one. */
  const answer = async (
    cardAnswer: CardAnswer,
    direction = swipeOfRating[cardAnswer.rating],
  ): Promise<boolean> => {
    const proceed = () => {
      // Storing may take a while, for example during an import. If the learner has moved on meanwhile,
      // another step would skip a card.
      if (latest.current.showing === showing) moveOn(direction);
    };
    if (!hasRating) return rate(cardAnswer, proceed);
    proceed();
    return true;
  };

  const settleChoice = async (labels: readonly string[]) => {
    if (!choice) return;
    // Shows which options are right. At once, since a second tap must not pick another one.
    const settle = () => flushSync(() => update({ picked: { labels, isSettled: true } }));
    const isCorrect = isRightChoice(choice.options, labels);
    const cardAnswer = {
      rating: isCorrect ? Rating.good : Rating.again,
      source: "choiceTap",
      isCorrect,
      onAllowed: settle,
    } as const;
    const judge = () => {
      update({ isRight: isCorrect });
      turnAfterVerdict();
    };
    if (hasRating) {
      settle();
      judge();
    } else if (!(await rate(cardAnswer, judge))) update({ picked: hand.picked });
  };

  const pickOption = ({ label }: ChoiceOptionSegment) => {
    // Without a known answer, the back shows which option is right, and the learner rates the card.
    if (!choice)
      return turn({ isFlipped: true, isLeftToLearner: true, picked: { labels: [label], isSettled: false } });
    if (hand.picked.isSettled || hand.isFlipped || hand.isLeftToLearner) return;
    if (!picksSeveral) return void settleChoice([label]);
    const { labels } = hand.picked;
    const others = labels.filter((each) => each !== label);
    update({
      picked: { labels: others.length < labels.length ? others : [...labels, label], isSettled: false },
    });
  };

  const checkAnswer = async () => {
    if (!item || !asksForTyping) return;
    if (!hand.typed.some((text) => text.trim())) {
      AppToast.info(texts.pleaseEnterAnswer);
      return;
    }
    const { isCorrect, typedAnswer: checked } = checkTypedAnswers(item, hand.typed);
    if (isCorrect === undefined) return turn({ isFlipped: true, checked, isLeftToLearner: true });
    const rating = isCorrect ? Rating.good : Rating.again;
    await rate({ rating, source: "typeAnswer", isCorrect }, () => {
      leaveKeyboard();
      update({ checked, isRight: isCorrect });
      turnAfterVerdict();
    });
  };

  const hasOpenPicks =
    choice !== undefined && !hand.picked.isSettled && hand.picked.labels.length > 0 && !hand.isFlipped;

  return {
    state,
    item,
    hand,
    handOf: (index: number) => hands[showingAt(state.queue, index)] ?? freshHand,
    showing,
    hasRating,
    blanks,
    asksForTyping,
    asksForPick,
    /** By swipe, button or key. Choices and typed answers are judged by the card itself. */
    canRateByHand: !hasRating && !asksForAnswer,
    asksForAnswer,
    /** Does nothing while the card waits for an answer. */
    flip: () => !asksForAnswer && turn(hasRating ? {} : { isLeftToLearner: true }),
    giveUp,
    endTime,
    answer,
    pickOption,
    /** If several options are right, the learner has to confirm the selection. */
    confirmChoice: hasOpenPicks ? () => void settleChoice(hand.picked.labels) : undefined,
    checkAnswer,
    type: (typed: readonly string[]) => update({ typed }),
    previous: state.currentIndex > 0 ? stepBack : undefined,
    next: hasRating || canSkip(state) ? () => moveOn() : undefined,
  };
}

export type CurrentCard = ReturnType<typeof useCurrentCard>;
