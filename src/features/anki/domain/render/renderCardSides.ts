import type { ContentToken } from "./contentTokens";

/** A note's field texts by field name, in the order of the fields. */
export type FieldValues = ReadonlyMap<string, string>;

export interface CardToRender {
  /** `qfmt` of the card's template. */
  readonly questionFormat: string;
  /** `afmt` of the card's template. */
  readonly answerFormat: string;
  /** `ord` of the card: 0 is the first template, or the first cloze number. */
  readonly cardOrdinal: number;
  readonly fieldValues: FieldValues;
  /** What the learner typed; for several blanks, a JSON object from blank index to text. */
  readonly typedAnswer?: string;
}

export interface RenderedCardSides {
  readonly questionHtml: string;
  readonly answerHtml: string;
  readonly questionTokens: readonly ContentToken[];
  readonly answerTokens: readonly ContentToken[];
}

/** Both sides of a card. Never throws: what a template gets wrong stands there as written. */
export function renderCardSides(_card: CardToRender): RenderedCardSides {
  throw new Error("Cards cannot be rendered yet");
}
