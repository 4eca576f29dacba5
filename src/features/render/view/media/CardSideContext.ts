import { createContext, useContext } from "react";
import type { ChoiceOptionSegment } from "../../contentTokens";
import type { AutoplayQueue } from "./AutoplayQueue";

/** The picked options of a choice question, by label. Right and wrong are not shown until it is settled. */
export interface PickedOptions {
  readonly labels: readonly string[];
  readonly isSettled: boolean;
}

export const nothingPicked: PickedOptions = { labels: [], isSettled: false };

/** Returns the choice after a tap. It needs no button: it is settled once as many are picked as are right. */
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

/** The card side that surrounds a piece of content. */
export interface ShownSide {
  isAnswerSide: boolean;
  /** Whether this side is shown, and not the other one. */
  isInView: boolean;
  /** A small preview in a list, where nothing reacts to taps. */
  isPreview: boolean;
  /** The cloze number that the card asks for. */
  clozeOrdinal: number;
  /** The typed answer or, for several blanks, a JSON object from blank index to text. */
  typedAnswer: string;
  onTypedAnswer?: (text: string) => void;
  onCheckAnswer?: () => void;
  /** Whether the surrounding page has the input fields. The card then only marks the blanks. */
  hasAnswerBar?: boolean;
  picked: PickedOptions;
  onOptionSelected?: (option: ChoiceOptionSegment, options: readonly ChoiceOptionSegment[]) => void;
  /** Without it, sounds cannot be played here. */
  player?: AutoplayQueue;
}

/** A side that shows only text: nothing is played or picked. */
export const quietSide: ShownSide = {
  isAnswerSide: false,
  isInView: true,
  isPreview: false,
  clozeOrdinal: 1,
  typedAnswer: "",
  picked: nothingPicked,
};

export const CardSideContext = createContext<ShownSide>(quietSide);

export const useCardSide = (): ShownSide => useContext(CardSideContext);
