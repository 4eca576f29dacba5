import { useEffect } from "react";
import { useStore } from "./atom";
import type { LoadedAtom } from "./loaded";

/** Reloads the data each time the page appears, also after it was covered by another one. */
export function useReloadOnShow(source: LoadedAtom<unknown>) {
  const container = useStore();
  useEffect(() => {
    const { data, isLoading } = container.get(source);
    // With old data, it may seem to be loading because it was reloaded while the page was covered.
    if (data !== undefined || !isLoading) container.set(source);
  }, [container, source]);
}
