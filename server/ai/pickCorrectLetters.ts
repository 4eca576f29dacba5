import { randomInt } from "node:crypto";
import { optionLetter } from "../../src/core/text/choice";

/** Random letters for the correct options, such as "C, A, A". Left alone, models nearly always choose B. */
export const pickCorrectLetters = (count: number): string =>
  Array.from({ length: count }, () => optionLetter(randomInt(4))).join(", ");
