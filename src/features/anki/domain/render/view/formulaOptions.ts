import type { KatexOptions } from "katex";

/** Formulas come out of decks: no links or pictures in them, no boxes larger than the card, no endless macros. */
export const formulaOptions = (isInline: boolean): KatexOptions => ({
  displayMode: !isInline,
  throwOnError: true,
  strict: "ignore",
  trust: false,
  maxSize: 20,
  maxExpand: 500,
});
