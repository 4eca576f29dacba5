import type { Text } from "../../../core/text/Text";
import { texts } from "./texts";

/** The card that is being read, and the current position in it. All texts are plain. */
export interface ReadAloudMoment {
  readonly frontText: string;
  readonly backText: string;
  readonly spokenText: string;
  readonly readingBack: boolean;
  /** The silence in which the learner can think. */
  readonly inPause: boolean;
}

export interface ReadAloudSide {
  readonly isActive: boolean;
  readonly isPause: boolean;
  readonly label: Text;
  readonly text: string | Text;
}

/** Returns what one side of the card shows while the card is read aloud. */
export function readAloudSide(moment: ReadAloudMoment, isBack: boolean): ReadAloudSide {
  const isActive = moment.readingBack === isBack;
  const isPause = isActive && moment.inPause;
  const own = (isBack ? moment.backText : moment.frontText).trim();
  const labels = isBack
    ? { active: texts.answering, resting: texts.answer }
    : { active: texts.readingFront, resting: texts.question };
  return {
    isActive,
    isPause,
    label: isPause ? texts.thinking : isActive ? labels.active : labels.resting,
    text: (isActive && moment.spokenText.trim()) || own || (isBack ? texts.noBack : texts.readingTheFront),
  };
}
