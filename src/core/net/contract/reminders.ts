import * as v from "valibot";
import { endpoint } from "./endpoint";

/** A push message from the server, which the service worker shows. */
export interface PushedReminder {
  readonly title: string;
  readonly body: string;
}

/** A hundred years, for learners without any cards. */
export const maxFreeDays = 36_500;

/** The phone's address at its browser's push service. Only the phone and this server know it. */
const address = v.pipe(v.string(), v.maxLength(2000), v.url());
const key = v.pipe(v.string(), v.maxLength(200), v.regex(/^[\w-]+=*$/));
const timeZone = v.pipe(
  v.string(),
  v.maxLength(60),
  v.check((name) => {
    try {
      return !!new Intl.DateTimeFormat("en", { timeZone: name });
    } catch {
      return false;
    }
  }),
);

/** The server's public key. Browsers require it before they accept push messages. */
export const reminderKey = endpoint({
  method: "GET",
  path: "/app/reminder/key",
  data: v.object({ public_key: v.string() }),
});

/** Stores the reminder of a phone, in place of the earlier one. Works without a login. */
export const saveReminder = endpoint({
  method: "POST",
  path: "/app/reminder/keep",
  priority: "low",
  request: v.object({
    endpoint: address,
    p256dh: key,
    auth: key,
    hour: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(23)),
    minute: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(59)),
    time_zone: timeZone,
    language: v.picklist(["zh", "en"]),
  }),
});

export const deleteReminder = endpoint({
  method: "POST",
  path: "/app/reminder/drop",
  request: v.object({ endpoint: address }),
});

/** Reports how many days have no cards, from today on. The server sends no reminders for them. */
export const saveFreeDays = endpoint({
  method: "POST",
  path: "/app/reminder/free-days",
  priority: "low",
  request: v.object({
    endpoint: address,
    free_days: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(maxFreeDays)),
  }),
});
