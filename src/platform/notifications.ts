import { addDays, dayOf } from "../core/text/days";

export interface DailyReminder {
  /** Local time of day. */
  hour: number;
  minute: number;
  title: string;
  body: string;
}

/** Notifications that the device shows by itself, also while the app is closed. */
export interface LocalNotificationService {
  /** False where the device shows nothing at a set time; then nothing else here can work. */
  canSchedule(): boolean;
  /** Asks the learner, unless that is settled already. */
  requestNotificationPermission(): Promise<boolean>;
  /** Takes the place of the reminder before. Fails when the device does not accept it. */
  scheduleDailyStudyReminder(reminder: DailyReminder): Promise<void>;
  cancelDailyStudyReminder(): Promise<void>;
}

/**
 * Browsers show a notification once, so the next weeks are handed over; each start of the app adds the missing days.
 * Chromium holds thirty at most.
 */
const daysAhead = 28;

/** The next moments of that time of day, in epoch milliseconds. Local days: 8:00 stays 8:00 when the clocks change. */
export function nextReminderTimes(
  { hour, minute }: Pick<DailyReminder, "hour" | "minute">,
  now: number,
  count = daysAhead,
): number[] {
  const today = dayOf(now);
  return Array.from({ length: count + 1 }, (_, ahead) => {
    const [year = 0, month = 1, date = 1] = addDays(today, ahead).split("-").map(Number);
    return new Date(year, month - 1, date, hour, minute).getTime();
  })
    .filter((time) => time > now)
    .slice(0, count);
}

/** Not in the standard types: few browsers know it. */
interface TimedNotificationOptions extends NotificationOptions {
  showTrigger: object;
}
type TriggerClass = new (time: number) => object;

const tagPrefix = "study-reminder-";

/** On the very first visit the worker behind the page is still on its way. */
function activeRegistration(): Promise<ServiceWorkerRegistration | undefined> {
  const patience = new Promise<undefined>((resolve) => setTimeout(resolve, 15_000));
  return Promise.race([navigator.serviceWorker.ready, patience]);
}

export function deviceNotifications(now = () => Date.now()): LocalNotificationService {
  const TimestampTrigger = (globalThis as { TimestampTrigger?: TriggerClass }).TimestampTrigger;
  const canSchedule = () =>
    TimestampTrigger !== undefined &&
    "serviceWorker" in navigator &&
    typeof Notification === "function" &&
    "showTrigger" in Notification.prototype;

  return {
    canSchedule,
    async requestNotificationPermission() {
      if (typeof Notification !== "function") return false;
      if (Notification.permission === "granted") return true;
      return (await Notification.requestPermission()) === "granted";
    },
    async scheduleDailyStudyReminder({ title, body, ...time }) {
      const registration = canSchedule() ? await activeRegistration() : undefined;
      if (!TimestampTrigger || !registration)
        throw new Error("This browser shows no notification at a set time");
      for (const [index, moment] of nextReminderTimes(time, now()).entries()) {
        await registration.showNotification(title, {
          body,
          // Takes the place of the one that was there under this tag.
          tag: tagPrefix + index,
          icon: "/icon-192.png",
          showTrigger: new TimestampTrigger(moment),
        } as TimedNotificationOptions);
      }
    },
    async cancelDailyStudyReminder() {
      const registration = await navigator.serviceWorker?.getRegistration();
      const filter = { includeTriggered: true } as GetNotificationOptions;
      for (const notification of (await registration?.getNotifications(filter)) ?? [])
        if (notification.tag.startsWith(tagPrefix)) notification.close();
    },
  };
}
