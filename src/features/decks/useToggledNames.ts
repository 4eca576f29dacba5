import { useCallback, useState } from "react";

/** The full names of the decks that the learner has folded or unfolded in a list. */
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
