/** How much slower a cheap phone is than this processor. */
const slowness = 6;

export async function onSlowPhone<Result>(action: () => Promise<Result>): Promise<Result> {
  await window.slowDown(slowness);
  try {
    return await action();
  } finally {
    await window.slowDown(1);
  }
}

/** Waits for a fixed time, in which everything that a tap has started should load. */
export const settle = (ms = 2000) => new Promise((resolve) => setTimeout(resolve, ms));

export const findButton = (page: Document, name: string) =>
  [...page.querySelectorAll("button")].findLast(
    (candidate) =>
      (candidate.ariaLabel ?? candidate.textContent ?? "").startsWith(name) &&
      candidate.checkVisibility() &&
      !candidate.closest("[inert], [data-away]"),
  );

export function tap(page: Document, name: string) {
  const button = findButton(page, name);
  if (!button) throw new Error(`There is no button "${name}"`);
  button.click();
}

/** Waits for a button that a busy machine has not rendered yet. If it never appears, `tap` throws. */
export async function waitForButton(page: Document, name: string) {
  for (let tries = 0; tries < 300 && !findButton(page, name); tries += 1) await settle(100);
}

/** Returns the time from an action to the frame that shows its result. */
export function timeUntilSeen(page: Document, act: () => void, isThere: () => boolean): Promise<number> {
  return new Promise((resolve) => {
    const start = performance.now();
    const watcher = new MutationObserver(() => {
      if (!isThere()) return;
      watcher.disconnect();
      // A message that is sent within a frame arrives after that frame was painted.
      requestAnimationFrame(() => {
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve(performance.now() - start);
        port2.postMessage(undefined);
      });
    });
    watcher.observe(page.body, { subtree: true, childList: true, attributes: true, characterData: true });
    act();
  });
}
