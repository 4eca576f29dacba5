import { createContext, useContext } from "react";
import type { ChoiceOptionSegment } from "../../contentTokens";
import type { AutoplayQueue } from "./AutoplayQueue";

/** What was picked of a choice question, by label. Until it is settled, nothing is said of right and wrong. */
export interface PickedOptions {
  readonly labels: readonly string[];
  readonly isSettled: boolean;
}

export const nothingPicked: PickedOptions = { labels: [], isSettled: false };

/** After a tap, where nobody confirms the choice: it is made once as many are picked as are right. */
export function withPicked(
  { labels }: PickedOptions,
  { label }: ChoiceOptionSegment,
  options: readonly ChoiceOptionSegment[],
): PickedOptions {
  const others = labels.filter((each) => each !== label);
  const next = others.length < labels.length ? others : [...labels, label];
  const rightCount = options.filter(({ isCorrect }) => isCorrect).length;
  return { labels: next, isSettled: next.length >= Math.max(rightCount, 1) };
}

/** What the pieces of a card side need to know of the side that they stand on. */
export interface ShownSide {
  isAnswerSide: boolean;
  /** A small picture of the card in a list: nothing in it can be tapped. */
  isPreview: boolean;
  /** The cloze number of the card that is asked. */
  clozeOrdinal: number;
  /** What was typed so far; for several blanks, a JSON object from blank index to text. */
  typedAnswer: string;
  onTypedAnswer?: (text: string) => void;
  onCheckAnswer?: () => void;
  /** The page around the card has the fields to type in; the card only marks the places. */
  hasAnswerBar?: boolean;
  picked: PickedOptions;
  onOptionSelected?: (option: ChoiceOptionSegment, options: readonly ChoiceOptionSegment[]) => void;
  /** Without it, sounds cannot be played here. */
  player?: AutoplayQueue;
}

/** Nothing is played or picked, and all that is known of the card is its text. */
export const quietSide: ShownSide = {
  isAnswerSide: false,
  isPreview: false,
  clozeOrdinal: 1,
  typedAnswer: "",
  picked: nothingPicked,
};

export const CardSideContext = createContext<ShownSide>(quietSide);

export const useCardSide = (): ShownSide => useContext(CardSideContext);
