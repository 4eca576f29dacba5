import { service } from "../../../core/state/service";
import { deviceHaptics, type Haptics } from "../../../platform/Haptics";
import { deviceSoundEffects } from "../../../platform/soundEffects";
import { Rating } from "../../schedule/Rating";

export interface AnswerFeedbackEvent {
  rating: Rating;
  /** Only set for picked choices and typed answers. */
  isCorrect?: boolean;
}

const sounds: Record<Rating, string> = {
  [Rating.again]: "no.mp3",
  [Rating.hard]: "skip.mp3",
  [Rating.good]: "yes.mp3",
  [Rating.easy]: "yes.mp3",
};

/** Vibration and sounds for an answer. */
export class AnswerFeedbackCoordinator {
  constructor(
    private readonly haptics: Haptics,
    private readonly effects: { play(fileName: string): unknown },
  ) {}

  trigger({ rating, isCorrect }: AnswerFeedbackEvent) {
    if (isCorrect === undefined) this.haptics.selectionClick();
    else if (isCorrect) this.haptics.lightImpact();
    else this.haptics.heavyImpact();
    this.effects.play(sounds[rating]);
  }

  flip() {
    this.haptics.lightImpact();
    this.effects.play("flip.mp3");
  }
}

export const answerFeedbackProvider = service(
  "answerFeedbackProvider",
  () => new AnswerFeedbackCoordinator(deviceHaptics, deviceSoundEffects()),
);
