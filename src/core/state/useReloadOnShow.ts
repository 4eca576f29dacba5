import { useEffect } from "react";
import { useStore } from "./atom";
import type { LoadedAtom } from "./loaded";

/** Reloads the data each time the page appears, also after it was covered by another one. */
export function useReloadOnShow(source: LoadedAtom<unknown>) {
  const container = useStore();
  useEffect(() => {
    if (!container.get(source).isLoading) container.set(source);
  }, [container, source]);
}
