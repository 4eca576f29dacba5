import type { ChoiceOptionSegment } from "./contentTokens";

/** All right options, and no other. */
export const isRightChoice = (options: readonly ChoiceOptionSegment[], labels: readonly string[]): boolean =>
  options.every((option) => !!option.isCorrect === labels.includes(option.label));
