import { mostCards } from "../../../core/net/contract/ai";
import { clamp } from "../../../core/text/clamp";

/** How many cards the learner asks for; "adaptive" leaves it to the length of the text. */
export type CardCount = number | "adaptive";

const charactersForCard = 300;
const mostAdaptive = 15;
const usual = 5;

/** How many cards a text of this length is good for. Each chunk of a document gives one at least. */
export const fittingCount = (length: number, chunks = 0): number =>
  length === 0 ? usual : Math.max(clamp(Math.floor(length / charactersForCard), 1, mostAdaptive), chunks);

/** The length of text that one request makes the most of. */
export const portionLength = mostCards * charactersForCard;

export const countFor = (wanted: CardCount, length: number, chunks: number): number =>
  wanted === "adaptive" ? fittingCount(length, chunks) : wanted;

/** One less than one card is adaptive again. */
export function lessCards(wanted: CardCount, fitting: number): CardCount {
  if (wanted === "adaptive") return fitting;
  return wanted > 1 ? wanted - 1 : "adaptive";
}

export const moreCards = (wanted: CardCount, fitting: number): CardCount =>
  Math.min((wanted === "adaptive" ? fitting : wanted) + 1, mostCards);
