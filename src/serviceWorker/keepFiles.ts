import {
  cleanupOutdatedCaches,
  PrecacheController,
  type PrecacheEntry,
  PrecacheRoute,
} from "workbox-precaching";
import { NavigationRoute, registerRoute } from "workbox-routing";

declare const self: ServiceWorkerGlobalScope;

/** Each waits for the network most of the time; browsers have six lines to a server. */
const together = 6;

/** The app starts without a network, from the files of its build. */
export function keepFiles(files: (string | PrecacheEntry)[]) {
  const kept = new PrecacheController();
  kept.addToCacheList(files);
  // A controller fetches its files one after the other.
  const lanes = Array.from({ length: together }, (_, lane) => {
    const controller = new PrecacheController();
    controller.addToCacheList(files.filter((_, index) => index % together === lane));
    // What the learner waits for goes first.
    controller.strategy.fetchOptions = { priority: "low" };
    return controller;
  });
  self.addEventListener("install", (event) => {
    for (const lane of lanes) void lane.install(event);
  });
  self.addEventListener("activate", (event) => void kept.activate(event));
  registerRoute(new PrecacheRoute(kept));
  cleanupOutdatedCaches();
  const pages = { denylist: [/\/licenses\.txt$/] };
  registerRoute(new NavigationRoute(kept.createHandlerBoundToURL("index.html"), pages));
  // Thirty megabytes for reading text in photos, where somebody has fetched them. The recogniser could read them out of the
  // cache itself, but the first page would take half as long again.
  registerRoute(
    /\/assets\/(ort-wasm|ch_PP-OCR|ppocr_keys)/,
    async ({ request }) =>
      (await caches.match(request, { cacheName: "text-recognition", ignoreVary: true })) ?? fetch(request),
  );
}
