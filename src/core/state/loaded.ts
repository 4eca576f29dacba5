import { atom, type Getter, type WritableAtom } from "jotai/vanilla";
import { unwrap } from "jotai/vanilla/utils";
import { AppLogger } from "../AppLogger";

/** Data on its way. While it is fetched again, and when that fails, the old data stays on screen. */
export interface Loaded<Data> {
  data?: Data;
  error?: unknown;
  isLoading: boolean;
}

/** Setting it, without a value, fetches again: for retry buttons and pull-to-refresh, which wait for the end. */
export type LoadedAtom<Data> = WritableAtom<Loaded<Data>, [], Promise<void>>;

/** Data that is fetched when somebody looks, and again when something that `load` read with `get` has changed. */
export function loaded<Data>(load: (get: Getter, signal: AbortSignal) => Promise<Data>): LoadedAtom<Data> {
  const attempt = atom(0);
  const last = atom((): { data?: Data } => ({}));
  const outcome = atom(async (get, { signal }): Promise<Loaded<Data>> => {
    get(attempt);
    try {
      const data = await load(get, signal);
      if (!signal.aborted) get(last).data = data;
      return { data, isLoading: false };
    } catch (error) {
      if (!signal.aborted) AppLogger.error("[Loading] failed", error);
      return { ...get(last), error, isLoading: false };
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
