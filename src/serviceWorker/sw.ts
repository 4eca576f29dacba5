import { clientsClaim } from "workbox-core";
import { handlePush } from "./handlePush";
import { precacheFiles } from "./precacheFiles";
import { receivePackages } from "./receivePackages";

/**
 * The service worker. It also runs while the app is closed. The build inserts the list of the app's files.
 */
declare const self: ServiceWorkerGlobalScope & { __WB_MANIFEST: Parameters<typeof precacheFiles>[0] };

clientsClaim();
precacheFiles(self.__WB_MANIFEST);
receivePackages(self);
handlePush(self);

// A new version waits until the app is closed, since it deletes files that an open page may still need. If
// the learner installs it at once, the page reloads.
self.addEventListener("message", ({ data }) => {
  if (data === "begin") void self.skipWaiting();
});
