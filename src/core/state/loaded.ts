import { atom, type Getter, type WritableAtom } from "jotai/vanilla";
import { unwrap } from "jotai/vanilla/utils";
import { AppLogger } from "../AppLogger";

/** Loaded data. While it reloads, and if that fails, the old data stays (stale-while-revalidate). */
export interface Loaded<Data> {
  data?: Data;
  error?: unknown;
  isLoading: boolean;
}

/** Setting it, without a value, reloads the data. Retry buttons and pull-to-refresh wait for the promise. */
export type LoadedAtom<Data> = WritableAtom<Loaded<Data>, [], Promise<void>>;

/** Loads data when it is first used, and again when an atom that `load` has read through `get` changes. */
export function loaded<Data>(load: (get: Getter, signal: AbortSignal) => Promise<Data>): LoadedAtom<Data> {
  const attempt = atom(0);
  const latest = atom((): { data?: Data } => ({}));
  const outcome = atom(async (get, { signal }): Promise<Loaded<Data>> => {
    get(attempt);
    try {
      const data = await load(get, signal);
      if (!signal.aborted) get(latest).data = data;
      return { data, isLoading: false };
    } catch (error) {
      if (!signal.aborted) AppLogger.error("[Loading] Data could not be loaded", error);
      return { ...get(latest), error, isLoading: false };
    }
  });
  const state = unwrap(outcome, (before): Loaded<Data> => ({ data: before?.data, isLoading: true }));
  return atom(
    (get) => get(state),
    async (get, set) => {
      set(attempt, (count) => count + 1);
      await get(outcome);
    },
  );
}
