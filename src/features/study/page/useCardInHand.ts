import { useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useAtom, useAtomValue, useSetAtom } from "../../../core/state/atom";
import { AppToast } from "../../../core/ui/AppToast";
import type { ChoiceOptionSegment } from "../../render/contentTokens";
import { isRightChoice } from "../../render/isRightChoice";
import { cardFallsSilent } from "../../render/view/media/AutoplayQueue";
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
  /** What was typed, once it was checked: the back compares it. */
  checked?: string;
  picked: PickedOptions;
  /** Whether the given answer was right, where the card itself judges it. */
  isRight?: boolean;
  /**
   * The learner has seen the answer, and the card cannot judge: the time was up, or only the learner knows what was meant. So
   * it asks for nothing any more, and is rated by hand.
   */
  isLeftToLearner: boolean;
  /** How often it was turned, other than by a verdict: that changes nothing about the buttons. */
  turns: number;
}

const freshHand: Hand = {
  isFlipped: false,
  typed: [],
  picked: nothingPicked,
  isLeftToLearner: false,
  turns: 0,
};

/** After an automatic verdict the card turns by itself. */
const verdictMs = 700;

/** Everything that can be done with the card in hand. `sendAway` shows how it leaves: as its answer goes, or only on. */
export function useCardInHand(session: StudySession, sendAway: (direction?: SwipeDirection) => void) {
  const [state, change] = useAtom(session.state);
  const rateInSession = useSetAtom(rateCard);
  const feedback = useAtomValue(answerFeedbackProvider);
  // The card that flies off keeps its look; every other one is taken up fresh.
  const [hands, setHands] = useState<Readonly<Record<string, Hand>>>({});
  const verdict = useRef<ReturnType<typeof setTimeout>>(undefined);
  const dropVerdict = () => {
    clearTimeout(verdict.current);
    verdict.current = undefined;
  };

  const item = currentItem(state);
  /** What follows a rating is drawn at once: React would let other work go first, and the learner waits. */
  const rate = async (given: CardAnswer, goOn: () => void): Promise<boolean> => {
    const isStored = await rateInSession(session, { ...given, cardId: item?.card.id });
    if (isStored) flushSync(goOn);
    return isStored;
  };
  const showing = showingAt(state.queue, state.currentIndex);
  const hand = hands[showing] ?? freshHand;
  const rated = isRated(state);
  /** For what had to wait: meanwhile, the learner may have gone on. */
  const latest = useRef({ showing, hand, rated });
  latest.current = { showing, hand, rated };
  const choice = useMemo(() => item && choiceWithAnswer(item), [item]);
  const blanks = useMemo(() => (item ? typeInBlanks(item) : []), [item]);
  const isOpen = !rated && !hand.isLeftToLearner;
  const asksForTyping = isOpen && blanks.length > 0;
  const asksForPick = isOpen && choice !== undefined;
  const asksForAnswer = asksForTyping || asksForPick;
  const picksSeveral = choice !== undefined && choice.options.filter((option) => option.isCorrect).length > 1;

  const update = (part: Partial<Hand>) =>
    setHands((now) => ({ ...now, [showing]: { ...(now[showing] ?? freshHand), ...part } }));

  // Only a text field has the phone's keyboard. Whoever presses buttons by key keeps their place.
  const leaveKeyboard = () => document.querySelector<HTMLElement>("input:focus")?.blur();

  const turnAfterVerdict = () => {
    dropVerdict();
    const own = setTimeout(async () => {
      if (item?.options.waitForAudio) await cardFallsSilent();
      if (verdict.current === own) update({ isFlipped: true });
    }, verdictMs);
    verdict.current = own;
  };

  const moveOn = (direction?: SwipeDirection) => {
    dropVerdict();
    setHands({ [showing]: hand });
    sendAway(direction);
    change(nextCard);
  };

  const stepBack = () => {
    dropVerdict();
    setHands({});
    change(previousCard);
  };

  const turn = (part: Partial<Hand> = {}) => {
    dropVerdict();
    leaveKeyboard();
    feedback.flip();
    update({ isFlipped: !hand.isFlipped, turns: hand.turns + 1, ...part });
  };

  /** Turns the card, and rates nothing. */
  const endTime = async () => {
    if (item?.options.waitForAudio) await cardFallsSilent();
    const now = latest.current;
    if (now.showing === showing && !now.rated && !now.hand.isFlipped)
      turn({ isFlipped: true, isLeftToLearner: true });
  };

  /** Whoever looks at the answer before giving one did not know it. */
  const giveUp = async () => {
    if (!asksForAnswer) return;
    const source = asksForPick ? "choiceTap" : "typeAnswer";
    await rate({ rating: Rating.again, source, isCorrect: false }, () => turn({ isFlipped: true }));
  };

  /** A card has one rating for each showing; after it, every way on only leads on. */
  const answer = async (given: CardAnswer, direction = swipeOfRating[given.rating]): Promise<boolean> => {
    const goOn = () => {
      // Storing can take a while, as during an import. Whoever has gone on by then would miss a card.
      if (latest.current.showing === showing) moveOn(direction);
    };
    if (!rated) return rate(given, goOn);
    goOn();
    return true;
  };

  const settleChoice = async (labels: readonly string[]) => {
    if (!choice) return;
    update({ picked: { labels, isSettled: true } });
    const isCorrect = isRightChoice(choice.options, labels);
    const given = { rating: isCorrect ? Rating.good : Rating.again, source: "choiceTap", isCorrect } as const;
    const judge = () => {
      update({ isRight: isCorrect });
      turnAfterVerdict();
    };
    if (rated) judge();
    else if (!(await rate(given, judge))) update({ picked: hand.picked });
  };

  const pickOption = ({ label }: ChoiceOptionSegment) => {
    // The back tells which is right, and the learner how it went.
    if (!choice) return turn({ isFlipped: true, picked: { labels: [label], isSettled: false } });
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
    rated,
    blanks,
    asksForTyping,
    asksForPick,
    /** By swipe, button or key; a choice and a typed answer are judged by the card itself. */
    canRateByHand: !rated && !asksForAnswer,
    asksForAnswer,
    /** Whoever is to answer first sees nothing yet. */
    flip: () => !asksForAnswer && turn(),
    giveUp,
    endTime,
    answer,
    pickOption,
    /** Where several options are right, the learner says when all are picked. */
    confirmChoice: hasOpenPicks ? () => void settleChoice(hand.picked.labels) : undefined,
    checkAnswer,
    type: (typed: readonly string[]) => update({ typed }),
    previous: state.currentIndex > 0 ? stepBack : undefined,
    next: rated || canSkip(state) ? () => moveOn() : undefined,
  };
}

export type CardInHand = ReturnType<typeof useCardInHand>;
