import { maxCards } from "../../../core/net/contract/ai";
import { clamp } from "../../../core/text/clamp";

/** How many cards the learner wants. "adaptive" depends on the length of the text. */
export type CardCount = number | "adaptive";

const charactersForCard = 300;
const maxAdaptive = 15;
const defaultCount = 5;

/** Returns how many cards suit a text of this length: at least one for each chunk of a document. */
export const fittingCount = (length: number, chunks = 0): number =>
  length === 0
    ? defaultCount
    : Math.max(clamp(Math.floor(length / charactersForCard), 1, maxAdaptive), chunks);

/** In characters: the text that is enough for the most cards of one request. */
export const portionLength = maxCards * charactersForCard;

export const countFor = (count: CardCount, length: number, chunks: number): number =>
  count === "adaptive" ? fittingCount(length, chunks) : count;

/** Below one card, the count becomes "adaptive" again. */
export function lessCards(count: CardCount, fitting: number): CardCount {
  if (count === "adaptive") return fitting;
  return count > 1 ? count - 1 : "adaptive";
}

export const moreCards = (count: CardCount, fitting: number): CardCount =>
  Math.min((count === "adaptive" ? fitting : count) + 1, maxCards);
