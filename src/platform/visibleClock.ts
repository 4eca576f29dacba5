import type { Clock } from "./Clock";

/** A clock that stops while the app is hidden. Setting the phone's clock does not affect it. */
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
