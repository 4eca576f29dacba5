import type { PushedReminder } from "../core/net/contract/reminders";

/** Shows the reminders that the server sends. A tap opens today's cards, in the app's window where there is one. */
export function answerNotifications(worker: ServiceWorkerGlobalScope) {
  worker.addEventListener("push", (event) => {
    if (!event.data) return;
    const { title, body }: PushedReminder = event.data.json();
    // One that nobody has looked at gives way to the next, which sounds all the same.
    const look = { body, tag: "study-reminder", renotify: true, icon: "icon-192.png" };
    event.waitUntil(worker.registration.showNotification(title, look));
  });
  worker.addEventListener("notificationclick", (event) => {
    event.notification.close();
    event.waitUntil(openTodaysCards(worker));
  });
}

async function openTodaysCards({ clients, registration }: ServiceWorkerGlobalScope) {
  const [open] = await clients.matchAll({ type: "window" });
  if (!open) return clients.openWindow(`${registration.scope}?study`);
  open.postMessage("study");
  return open.focus();
}
