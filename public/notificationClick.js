/** Part of the service worker: a tap on the study reminder opens the app, or brings its window forward. */
self.addEventListener("notificationclick", (event) => {
  event.notification.close();
  event.waitUntil(
    self.clients.matchAll({ type: "window" }).then((windows) => {
      const [open] = windows;
      return open ? open.focus() : self.clients.openWindow(self.registration.scope);
    }),
  );
});
