import {
  cleanupOutdatedCaches,
  PrecacheController,
  type PrecacheEntry,
  PrecacheRoute,
} from "workbox-precaching";
import { NavigationRoute, registerRoute } from "workbox-routing";

declare const self: ServiceWorkerGlobalScope;

/** Most of the time is spent waiting for the network, and browsers open six connections to a server. */
const maxConnections = 6;

/** Precaches the files of the build, so that the app starts offline. */
export function precacheFiles(files: (string | PrecacheEntry)[]) {
  const precache = new PrecacheController();
  precache.addToCacheList(files);
  // A controller downloads its files one by one, so several controllers share them.
  const installers = Array.from({ length: maxConnections }, (_, number) => {
    const controller = new PrecacheController();
    controller.addToCacheList(files.filter((_, index) => index % maxConnections === number));
    // The page's own requests come first.
    controller.strategy.fetchOptions = { priority: "low" };
    return controller;
  });
  self.addEventListener("install", (event) => event.waitUntil(install(event)));

  async function install(event: ExtendableEvent) {
    const cache = await caches.open(precache.strategy.cacheName);
    const earlierFiles = new Set((await cache.keys()).map(({ url }) => url));
    // Each installer lets the event fail if one of its files is missing.
    const results = await Promise.allSettled(installers.map((installer) => installer.install(event)));
    const isFull = results.some(
      (result) => result.status === "rejected" && result.reason.name === "QuotaExceededError",
    );
    if (!isFull) return;
    // The files of an update that does not fit would take the last space, and no review could be stored.
    const newFiles = (await cache.keys()).filter(({ url }) => !earlierFiles.has(url));
    await Promise.all(newFiles.map((file) => cache.delete(file)));
  }
  self.addEventListener("activate", (event) => void precache.activate(event));
  registerRoute(new PrecacheRoute(precache));
  cleanupOutdatedCaches();
  const pages = { denylist: [/\/licenses\.txt$/] };
  registerRoute(new NavigationRoute(precache.createHandlerBoundToURL("index.html"), pages));
  // The files for reading text in photos (30 MB), if the learner has downloaded them. The recognizer could
  // read them from the cache itself, but its first page would take 50 % longer.
  registerRoute(
    /\/assets\/(ort-wasm|ch_PP-OCR|ppocr_keys)/,
    async ({ request }) =>
      (await caches.match(request, { cacheName: "text-recognition", ignoreVary: true })) ?? fetch(request),
  );
}
