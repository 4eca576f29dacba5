import { useDeferredValue } from "react";

/** Marks an element as covered or closing. Unlike `inert`, this does not restyle all of its content. */
export const awayProps = (isAway: boolean) => ({
  "aria-hidden": isAway ? ("true" as const) : undefined,
  "data-away": isAway ? "" : undefined,
});

/** For covered or closing content: it may be visible, but is neither clickable nor read aloud. */
export const inertProps = (isAway: boolean) => ({ ...awayProps(isAway), inert: isAway });

/**
 * The same, but `inert` is set after the covering content has been drawn, since it restyles everything
 * inside. Until then, the covering content must catch all touches.
 */
export function useInertProps(isAway: boolean) {
  const isDrawn = useDeferredValue(isAway);
  return { ...awayProps(isAway), inert: isAway && isDrawn };
}

/**
 * Whether an element is covered or closing. Checking only `inert` is not enough: it may be set later, and a
 * card's scripts must not get the keyboard focus until then.
 */
export const isInert = (element: Element | null | undefined): boolean =>
  !!element?.closest("[inert], [data-away]");
