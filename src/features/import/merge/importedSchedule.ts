import { type AnkiCard, CardQueue, wasLearnt } from "../../../core/db/AnkiCard";
import { memoryState, writeMemoryState } from "../../schedule/memoryState";

export type Schedule = Pick<AnkiCard, "type" | "queue" | "due" | "ivl" | "factor" | "odue" | "odid" | "data">;
type ChangedSchedule = Pick<Schedule, "queue" | "due" | "odue" | "odid" | "data">;

const daySeconds = 86_400;

/** A collection was made at the edge of a study day. Hours later, a card keeps its day when the clocks change. */
const morningSeconds = 4 * 3600;

/** Day numbers count from the day on which the collection was made. Moments are epoch seconds, far above them. */
const largestDay = 1_000_000;

/**
 * What differs in the schedule of a package's card in this app's terms. A card in a filtered deck goes home, a buried
 * one comes back, a suspended one stays out of study.
 *
 * @param created When the package's collection was made, in epoch seconds.
 */
export function importedSchedule(card: Schedule, created: number): ChangedSchedule {
  const due = card.odid !== 0 && card.odue !== 0 ? card.odue : card.due;
  return {
    queue: card.queue === -1 ? -1 : card.type,
    // A new card's due is its place in the row.
    due: card.type !== CardQueue.new && due < largestDay ? created + due * daySeconds + morningSeconds : due,
    odue: 0,
    odid: 0,
    data: wasLearnt(card)
      ? writeMemoryState(card.data, memoryState({ ...card, ivl: Math.max(card.ivl, 1) }))
      : card.data,
  };
}

const unstudied = {
  ...{ type: 0, queue: 0, ivl: 0, factor: 2500, reps: 0, lapses: 0, left: 0 },
  flags: 0,
  data: "",
};

/** That of a card which its learner has never seen. What its author has studied came first in the row, and does again. */
export const newSchedule = ({ type, due }: Pick<Schedule, "type" | "due">) => ({
  ...unstudied,
  due: type === CardQueue.new ? due : 0,
  odue: 0,
  odid: 0 as const,
});
