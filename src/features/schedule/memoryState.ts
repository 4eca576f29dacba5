import { type AnkiCard, wasLearnt } from "../../core/db/AnkiCard";
import { type JsonMap, jsonMap } from "../../core/text/JsonCodec";
import { type Memory, Scheduler } from "./Scheduler";

/** The scheduler's state of a card, which is stored as JSON in the column `data`. */
export interface MemoryState {
  readonly memory?: Memory;
  /** The learning or relearning step. */
  readonly step: number;
}

const scheduler = new Scheduler();

/**
 * Reads the scheduler's state. Reviews from another program, or marked as mastered, have none, so it is
 * estimated from their interval and ease. Without an interval, nothing is known.
 */
export function memoryState(card: Pick<AnkiCard, "data" | "type" | "ivl" | "factor">): MemoryState {
  const { data, ivl, factor } = card;
  const state = readData(data);
  const stability = positive(state.s);
  const difficulty = positive(state.d);
  const step = Number.isInteger(state.step) ? Math.max(0, state.step as number) : 0;
  if (stability && difficulty) return { memory: { stability, difficulty }, step };
  if (!wasLearnt(card) || ivl < 1) return { step };
  return { memory: scheduler.memoryFromEase({ interval: ivl, ease: (factor || 2500) / 1000 }), step };
}

/** Returns `data` with this state. Resets how often the card was buried (`siblings.ts`), keeps the rest. */
export function writeMemoryState(data: string, { memory, step }: Partial<MemoryState>): string {
  const state = { s: memory?.stability ?? null, d: memory?.difficulty ?? null, step: step ?? null };
  if (!Object.values(state).every((value) => value === null || Number.isFinite(value)))
    throw new RangeError(`Invalid memory state: ${state.s}, ${state.d}, ${state.step}`);
  return JSON.stringify({ ...readData(data), waits: undefined, ...state });
}

function readData(data: string): JsonMap {
  try {
    return jsonMap.read(JSON.parse(data));
  } catch {
    return {};
  }
}

const positive = (value: unknown) =>
  typeof value === "number" && Number.isFinite(value) && value > 0 ? value : undefined;
