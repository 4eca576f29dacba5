import {
  cleanupOutdatedCaches,
  createHandlerBoundToURL,
  type PrecacheEntry,
  precacheAndRoute,
} from "workbox-precaching";
import { NavigationRoute, registerRoute } from "workbox-routing";
import { CacheFirst } from "workbox-strategies";

/** The app starts without a network, from the files of its build. */
export function keepFiles(files: (string | PrecacheEntry)[]) {
  precacheAndRoute(files);
  cleanupOutdatedCaches();
  registerRoute(new NavigationRoute(createHandlerBoundToURL("index.html")));
  // Forty megabytes for reading text in photos: kept when somebody has fetched them.
  registerRoute(
    /\/assets\/(ort-wasm|ch_PP-OCR|ppocr_keys)/,
    new CacheFirst({
      cacheName: "text-recognition",
      plugins: [
        {
          // A proxy may answer with a page of its own.
          cacheWillUpdate: async ({ response }) =>
            response.ok && !response.headers.get("content-type")?.startsWith("text/html") ? response : null,
        },
      ],
    }),
  );
}
