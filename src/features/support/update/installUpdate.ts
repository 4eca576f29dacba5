/** Enough for five megabytes on a slow connection. */
const timeoutMs = 120_000;

/**
 * Downloads the newest version, and restarts the app with it. Returns false if none could be installed.
 *
 * @param untilFree Called after the download, and resolves when a restart interrupts nothing.
 */
export async function installUpdate(untilFree: () => Promise<void>): Promise<boolean> {
  const registration = await navigator.serviceWorker?.getRegistration();
  if (!registration) return false;
  await registration.update();
  // Prefers the version that is being installed. One that has waited since the last visit may be older.
  const next = (await waitUntilInstalled(registration.installing)) ?? registration.waiting;
  if (!next) return false;
  // In a weak network, the download has taken a minute. The learner may be writing a card by now.
  await untilFree();
  navigator.serviceWorker.addEventListener("controllerchange", () => location.reload(), { once: true });
  // A yet newer version may have replaced it while the learner was writing.
  (registration.waiting ?? next).postMessage("begin");
  return true;
}

function waitUntilInstalled(worker: ServiceWorker | null): Promise<ServiceWorker | undefined> {
  if (!worker) return Promise.resolve(undefined);
  return new Promise((resolve) => {
    const look = () => {
      if (worker.state === "installed") resolve(worker);
      if (worker.state === "redundant") resolve(undefined);
    };
    worker.addEventListener("statechange", look);
    setTimeout(() => resolve(undefined), timeoutMs);
    look();
  });
}
