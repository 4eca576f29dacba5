import type { CardId } from "./ids";

/** One review. The id is its time in epoch milliseconds. */
export interface RevlogEntry {
  readonly id: number;
  readonly cid: CardId;
  readonly usn: number;
  /** The rating: 1 again, 2 hard, 3 good, 4 easy. */
  readonly ease: number;
  /** The next interval in days. Negative values are seconds. */
  readonly ivl: number;
  readonly lastIvl: number;
  /** The stability after the review, in thousandths of a day. */
  readonly factor: number;
  /** How long the learner took, in milliseconds. */
  readonly time: number;
  /** 0 learning, 1 review, 2 relearning. */
  readonly type: number;
}
