/** For what is covered, or on its way out: it may be seen, but is neither pressed nor read aloud. */
export const outOfReach = (isAway: boolean) => ({ inert: isAway, "aria-hidden": isAway || undefined });
