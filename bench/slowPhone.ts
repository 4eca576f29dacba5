/** So much slower than this processor is that of a cheap phone. */
const slowness = 6;

export async function onSlowPhone<Result>(action: () => Promise<Result>): Promise<Result> {
  await window.slowDown(slowness);
  try {
    return await action();
  } finally {
    await window.slowDown(1);
  }
}

/** Until everything has come that a tap has set going. */
export const look = (ms = 2000) => new Promise((resolve) => setTimeout(resolve, ms));

export const findButton = (page: Document, name: string) =>
  [...page.querySelectorAll("button")].findLast(
    (candidate) =>
      (candidate.ariaLabel ?? candidate.textContent ?? "").startsWith(name) &&
      candidate.checkVisibility() &&
      !candidate.closest("[inert], [data-away]"),
  );

export function tap(page: Document, name: string) {
  const button = findButton(page, name);
  if (!button) throw new Error(`There is nothing called ${name}`);
  button.click();
}

/** Waits for what a busy machine has not drawn yet. What does not come at all, `tap` tells. */
export async function comesUp(page: Document, name: string) {
  for (let tries = 0; tries < 300 && !findButton(page, name); tries += 1) await look(100);
}

/** From what a finger does to the picture that shows what it has changed. */
export function untilSeen(page: Document, act: () => void, isThere: () => boolean): Promise<number> {
  return new Promise((resolve) => {
    const start = performance.now();
    const watcher = new MutationObserver(() => {
      if (!isThere()) return;
      watcher.disconnect();
      // What is sent in a frame arrives when it has been drawn.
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
