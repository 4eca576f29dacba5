import { randomInt } from "node:crypto";
import { optionLetter } from "../../src/core/text/choice";

/** Which options are to be right: "C, A, A". Left to themselves, models make it B nearly always. */
export const drawLetters = (count: number): string =>
  Array.from({ length: count }, () => optionLetter(randomInt(4))).join(", ");
