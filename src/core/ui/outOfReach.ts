import { useDeferredValue } from "react";

/** Says at once that something is covered or on its way out. Unlike `inert`, it styles nothing anew. */
export const away = (isAway: boolean) => ({
  "aria-hidden": isAway ? ("true" as const) : undefined,
  "data-away": isAway ? "" : undefined,
});

/** For what is covered, or on its way out: it may be seen, but is neither pressed nor read aloud. */
export const outOfReach = (isAway: boolean) => ({ ...away(isAway), inert: isAway });

/**
 * The same, but `inert` comes once what covers it has been drawn: the browser styles everything in it anew for that.
 * Touches in between must be caught by what covers it.
 */
export function useOutOfReach(isAway: boolean) {
  const isDrawn = useDeferredValue(isAway);
  return { ...away(isAway), inert: isAway && isDrawn };
}

/** Ask this, and not for `inert` alone: a card's scripts must not get the keyboard while that is still to come. */
export const isOutOfReach = (element: Element | null | undefined): boolean =>
  !!element?.closest("[inert], [data-away]");
