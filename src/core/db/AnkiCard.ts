import type { CardId, DeckId, NoteId } from "./ids";

/** The queues of a card; a negative number keeps it out of every queue. */
export const CardQueue = { new: 0, learning: 1, review: 2, relearning: 3 } as const;

export interface AnkiCard {
  readonly id: CardId;
  readonly nid: NoteId;
  readonly did: DeckId;
  /** Which template of the note type (or which cloze number, less one) the card shows. */
  readonly ord: number;
  readonly mod: number;
  readonly usn: number;
  /** 0 new, 1 learning, 2 review, 3 relearning. */
  readonly type: number;
  readonly queue: number;
  /** Epoch seconds; up to 99999 it is a day number and counts as due. */
  readonly due: number;
  /** Days. */
  readonly ivl: number;
  /** Per thousand. */
  readonly factor: number;
  readonly reps: number;
  readonly lapses: number;
  readonly left: number;
  /** What `due` and `did` were before the card went into a filtered deck; 0 elsewhere. */
  readonly odue: number;
  readonly odid: DeckId | 0;
  readonly flags: number;
  /** The scheduler's own state as JSON; empty for a card never reviewed. */
  readonly data: string;
}

/** It has left its first learning steps, and is reviewed or learnt again. */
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
