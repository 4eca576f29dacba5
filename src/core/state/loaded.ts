import { atom, type Getter, type WritableAtom } from "jotai/vanilla";
import { unwrap } from "jotai/vanilla/utils";
import { AppLogger } from "../AppLogger";

/** Data on its way. While it is fetched again, the old data stays on screen. */
export interface Loaded<Data> {
  data?: Data;
  error?: unknown;
  isLoading: boolean;
}

/** Setting it, without a value, fetches again: for retry buttons and pull-to-refresh. */
export type LoadedAtom<Data> = WritableAtom<Loaded<Data>, [], void>;

/** Data that is fetched when somebody looks, and again when something that `load` read with `get` has changed. */
export function loaded<Data>(load: (get: Getter, signal: AbortSignal) => Promise<Data>): LoadedAtom<Data> {
  const attempt = atom(0);
  const outcome = atom(async (get, { signal }): Promise<Loaded<Data>> => {
    get(attempt);
    try {
      return { data: await load(get, signal), isLoading: false };
    } catch (error) {
      if (!signal.aborted) AppLogger.error("[Loading] failed", error);
      return { error, isLoading: false };
    }
  });
  const state = unwrap(outcome, (before): Loaded<Data> => ({ data: before?.data, isLoading: true }));
  return atom(
    (get) => get(state),
    (_get, set) => set(attempt, (count) => count + 1),
  );
}
