import { useDeferredValue } from "react";

/** For what is covered, or on its way out: it may be seen, but is neither pressed nor read aloud. */
export const outOfReach = (isAway: boolean) => ({
  inert: isAway,
  "aria-hidden": isAway ? ("true" as const) : undefined,
});

/**
 * The same, once what covers it has been drawn: the browser styles everything in it anew for that. Touches in between
 * must be caught by what covers it.
 */
export function useOutOfReach(isAway: boolean) {
  const isDrawn = useDeferredValue(isAway);
  return outOfReach(isAway && isDrawn);
}
