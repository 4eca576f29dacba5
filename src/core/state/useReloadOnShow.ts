import { useEffect } from "react";
import { useStore } from "./atom";
import type { LoadedAtom } from "./loaded";

/** Fetches again each time that the page comes into sight, also when it lay under another. */
export function useReloadOnShow(source: LoadedAtom<unknown>) {
  const container = useStore();
  useEffect(() => {
    if (!container.get(source).isLoading) container.set(source);
  }, [container, source]);
}
