import { type AnkiCard, CardQueue, wasLearnt } from "../../../core/db/AnkiCard";
import { memoryState, writeMemoryState } from "../../schedule/memoryState";

export type Schedule = Pick<AnkiCard, "type" | "queue" | "due" | "ivl" | "factor" | "odue" | "odid" | "data">;
type ChangedSchedule = Pick<Schedule, "queue" | "due" | "odue" | "odid" | "data">;

const daySeconds = 86_400;

/**
 * A collection's creation date is the start of a study day. This offset keeps cards on their day when
 * daylight saving time changes.
 */
const dayOffsetSeconds = 4 * 3600;

/** Below this, `due` is a number of days since the collection's creation. Above, it is in epoch seconds. */
const maxDay = 1_000_000;

/**
 * Converts the schedule of a package's card. A card in a filtered deck returns to its own deck, a buried one
 * is unburied, and a suspended one stays suspended. `created` is when the package's collection was created,
 * in epoch seconds.
 */
export function importedSchedule(card: Schedule, created: number): ChangedSchedule {
  const due = card.odid !== 0 && card.odue !== 0 ? card.odue : card.due;
  return {
    queue: card.queue === -1 ? -1 : card.type,
    // A new card's `due` is its position among the new cards.
    due: card.type !== CardQueue.new && due < maxDay ? created + due * daySeconds + dayOffsetSeconds : due,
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

/**
 * Returns the schedule of a card that the learner has never seen. Cards that the author has studied come
 * first, as they did for the author.
 */
export const newSchedule = ({ type, due }: Pick<Schedule, "type" | "due">) => ({
  ...unstudied,
  due: type === CardQueue.new ? due : 0,
  odue: 0,
  odid: 0 as const,
});
