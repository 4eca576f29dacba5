import { type AnkiCard, wasLearnt } from "../../core/db/AnkiCard";
import { type JsonMap, jsonMap } from "../../core/text/JsonForm";
import { type Memory, Scheduler } from "./Scheduler";

/** What the scheduler knows of a card; it stands as JSON in the card's `data`. */
export interface MemoryState {
  readonly memory?: Memory;
  /** The learning or relearning step. */
  readonly step: number;
}

const scheduler = new Scheduler();

/**
 * Cards that come from another program, or were marked as mastered, are in review without a memory of their own. It
 * is worked out from their interval and ease. Nothing is known of a card that has no interval either.
 */
export function memoryState(card: Pick<AnkiCard, "data" | "type" | "ivl" | "factor">): MemoryState {
  const { data, ivl, factor } = card;
  const stored = readData(data);
  const stability = positive(stored.s);
  const difficulty = positive(stored.d);
  const step = Number.isInteger(stored.step) ? Math.max(0, stored.step as number) : 0;
  if (stability && difficulty) return { memory: { stability, difficulty }, step };
  if (!wasLearnt(card) || ivl < 1) return { step };
  return { memory: scheduler.memoryFromEase({ interval: ivl, ease: (factor || 2500) / 1000 }), step };
}

/** The card's `data` with this state in it, and nothing of how it waited (`siblings.ts`). All else is kept. */
export function writeMemoryState(data: string, { memory, step }: Partial<MemoryState>): string {
  const state = { s: memory?.stability ?? null, d: memory?.difficulty ?? null, step: step ?? null };
  if (!Object.values(state).every((value) => value === null || Number.isFinite(value)))
    throw new RangeError(`Not a memory state: ${state.s}, ${state.d}, ${state.step}`);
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
