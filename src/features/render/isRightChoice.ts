import type { ChoiceOptionSegment } from "./contentTokens";

/** Whether exactly the right options are picked. */
export const isRightChoice = (options: readonly ChoiceOptionSegment[], labels: readonly string[]): boolean =>
  options.every((option) => !!option.isCorrect === labels.includes(option.label));
