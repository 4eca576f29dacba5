import type { CardId, DeckId, NoteId } from "./ids";

/** Values of `queue`. Suspended and buried cards have a negative one. */
export const CardQueue = { new: 0, learning: 1, review: 2, relearning: 3 } as const;

export interface AnkiCard {
  readonly id: CardId;
  readonly nid: NoteId;
  readonly did: DeckId;
  /** The index of the template or, for a cloze note, the cloze number minus 1. */
  readonly ord: number;
  readonly mod: number;
  readonly usn: number;
  /** 0 new, 1 learning, 2 review, 3 relearning. */
  readonly type: number;
  readonly queue: number;
  /**
   * Epoch seconds, but for a new card its place in the deck's order. Reviews with a value below 100000, a day
   * number of an older collection, are due.
   */
  readonly due: number;
  /** In days. */
  readonly ivl: number;
  /** The ease, in thousandths: 2500 is 250 %. */
  readonly factor: number;
  readonly reps: number;
  readonly lapses: number;
  readonly left: number;
  /** `due` and `did` from before the card was moved to a filtered deck. 0 for all other cards. */
  readonly odue: number;
  readonly odid: DeckId | 0;
  readonly flags: number;
  /** The scheduler's state as JSON. Empty before the first review. */
  readonly data: string;
}

/** Whether the card has finished its first learning steps. It may be relearned at the moment. */
export const wasLearnt = ({ type }: Pick<AnkiCard, "type">): boolean =>
  type === CardQueue.review || type === CardQueue.relearning;

export type CardParts = Pick<AnkiCard, "id" | "nid" | "did" | "ord"> & Partial<AnkiCard>;

export function ankiCard(parts: CardParts): AnkiCard {
  return {
    mod: 0,
    usn: -1,
    type: 0,
    queue: 0,
    due: 0,
    ivl: 0,
    factor: 2500,
    reps: 0,
    lapses: 0,
    left: 0,
    odue: 0,
    odid: 0,
    flags: 0,
    data: "",
    ...parts,
  };
}
