import { randomInt } from "node:crypto";

/** Which options are to be right: "C, A, A". Left to themselves, models make it B nearly always. */
export const drawLetters = (count: number): string =>
  Array.from({ length: count }, () => "ABCD"[randomInt(4)]).join(", ");
