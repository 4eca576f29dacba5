import type { Clock } from "./Clock";

/** Stands still while the learner does not see the app, and takes no notice when the phone's clock is set. */
export function visibleClock(): Clock {
  const page = globalThis.document;
  const read = () => performance.now();
  let hiddenSince = page?.hidden ? read() : undefined;
  let hiddenMs = 0;
  page?.addEventListener("visibilitychange", () => {
    if (page.hidden) {
      hiddenSince ??= read();
    } else if (hiddenSince !== undefined) {
      hiddenMs += read() - hiddenSince;
      hiddenSince = undefined;
    }
  });
  return { now: () => (hiddenSince ?? read()) - hiddenMs };
}
