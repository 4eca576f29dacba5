import { useCallback, useState } from "react";

/** The decks of a list that were folded, or unfolded, by their full names. */
export function useToggledNames(): [names: ReadonlySet<string>, toggle: (name: string) => void] {
  const [names, setNames] = useState<ReadonlySet<string>>(new Set());
  const toggle = useCallback((name: string) => {
    setNames((before) => {
      const after = new Set(before);
      if (!after.delete(name)) after.add(name);
      return after;
    });
  }, []);
  return [names, toggle];
}
