import { clientsClaim } from "workbox-core";
import { answerNotifications } from "./answerNotifications";
import { keepFiles } from "./keepFiles";
import { receivePackages } from "./receivePackages";

/** Runs beside the app, also while that is closed. The build gives it the list of the app's files. */
declare const self: ServiceWorkerGlobalScope & { __WB_MANIFEST: Parameters<typeof keepFiles>[0] };

clientsClaim();
keepFiles(self.__WB_MANIFEST);
receivePackages(self);
answerNotifications(self);

// A new version waits until the app is closed: it would take away the files that an open one has yet to fetch. Unless the
// learner wants it now; the page then begins anew.
self.addEventListener("message", ({ data }) => {
  if (data === "begin") void self.skipWaiting();
});
