import * as v from "valibot";
import { endpoint } from "./endpoint";

/** What the server sends to a phone, for the service worker to show. */
export interface PushedReminder {
  readonly title: string;
  readonly body: string;
}

/** As good as never, for whoever has no cards at all. */
export const mostFreeDays = 36_500;

/** Where the browser's own push service takes messages for this phone. Nobody else knows the address. */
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

/** The key that browsers ask for before they let a server send anything. */
export const reminderKey = endpoint({
  method: "GET",
  path: "/app/reminder/key",
  data: v.object({ public_key: v.string() }),
});

/** One reminder for each phone; it takes the place of the one before. Guests have one, too. */
export const keepReminder = endpoint({
  method: "POST",
  path: "/app/reminder/keep",
  turn: "last",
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

export const dropReminder = endpoint({
  method: "POST",
  path: "/app/reminder/drop",
  request: v.object({ endpoint: address }),
});

/** So many study days from the present one on have no cards, and nobody is reminded of them. */
export const tellFreeDays = endpoint({
  method: "POST",
  path: "/app/reminder/free-days",
  turn: "last",
  request: v.object({
    endpoint: address,
    free_days: v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(mostFreeDays)),
  }),
});
