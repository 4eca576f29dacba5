import type { CardId } from "./ids";

/** One review; its id is the moment of the review in epoch milliseconds. */
export interface RevlogEntry {
  readonly id: number;
  readonly cid: CardId;
  readonly usn: number;
  /** The rating: 1 again, 2 hard, 3 good, 4 easy. */
  readonly ease: number;
  readonly ivl: number;
  readonly lastIvl: number;
  /** How firm the memory was then: the stability in thousandths of a day. */
  readonly factor: number;
  /** Milliseconds taken. */
  readonly time: number;
  /** 0 learning, 1 review, 2 relearning. */
  readonly type: number;
}
