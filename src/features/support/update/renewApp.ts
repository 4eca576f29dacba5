/** Five megabytes over a slow connection. */
const patienceMs = 120_000;

/**
 * Fetches the newest version and begins anew with it. True when it is on its way; false where there is none, or it did
 * not come.
 */
export async function renewApp(): Promise<boolean> {
  const registration = await navigator.serviceWorker?.getRegistration();
  if (!registration) return false;
  await registration.update();
  // One that waits since the last visit may be older than the one that is arriving.
  const next = (await installed(registration.installing)) ?? registration.waiting;
  if (!next) return false;
  navigator.serviceWorker.addEventListener("controllerchange", () => location.reload(), { once: true });
  next.postMessage("begin");
  return true;
}

function installed(worker: ServiceWorker | null): Promise<ServiceWorker | undefined> {
  if (!worker) return Promise.resolve(undefined);
  return new Promise((resolve) => {
    const look = () => {
      if (worker.state === "installed") resolve(worker);
      if (worker.state === "redundant") resolve(undefined);
    };
    worker.addEventListener("statechange", look);
    setTimeout(() => resolve(undefined), patienceMs);
    look();
  });
}
