import type { PushedReminder } from "../core/net/contract/reminders";

/**
 * Shows the reminders that the server pushes. A tap opens today's cards, in an open window if there is one.
 */
export function handlePush(worker: ServiceWorkerGlobalScope) {
  worker.addEventListener("push", (event) => {
    if (!event.data) return;
    const { title, body }: PushedReminder = event.data.json();
    // The tag makes a new reminder replace an unread one, and `renotify` makes it sound again.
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
