import http, { type RequestOptions } from "node:http";
import https from "node:https";
import { type Selectable, sql } from "kysely";
import { generateRequestDetails } from "web-push";
import type { PushedReminder } from "../../src/core/net/contract/reminders";
import type { Texts } from "../../src/core/text/Text";
import type { Ground } from "../frame/Subject";
import { serverLog } from "../frame/serverLog";
import { nextReminder, studyDayThere } from "./nextReminder";
import { type PushKeys, readPushKeys } from "./pushKeys";
import { mayBePublic, publicAgent } from "./strangersAddress";
import type { ReminderTables } from "./tables";

const texts = {
  title: { zh: "学习提醒", en: "Study Reminder" },
  body: {
    zh: "今天还有待复习的卡片，保持连续学习习惯吧！",
    en: "Cards are waiting for you today. Keep your streak going!",
  },
} satisfies Texts;

/** Nobody wants to hear at noon, when the server is back, that it was time to study at eight. */
const latestMs = 10 * 60_000;
const takenAtOnce = 100;
/** Some push services may never answer. The next ones do not wait for them. */
const mostUnderWay = 500;
/** Whoever names an address that never answers would keep the server busy with it for ever. A phone tells its own at each start. */
const mostFailures = 14;

type Reminder = Selectable<ReminderTables["reminders"]> & { due_at: Date };

/**
 * Sends what is due. Several servers may do so at the same time: each claims what it sends, and whoever dies meanwhile has
 * moved it to the next day already. A time beyond the next two days comes from a clock that was ahead.
 */
export async function sendDueReminders(ground: Ground<ReminderTables>): Promise<void> {
  const { database, settings, now } = ground;
  const keys = readPushKeys(settings.dataFolder);
  const underWay = new Set<Promise<void>>();
  for (;;) {
    const moment = new Date(now());
    const { rows } = await sql<Reminder>`
      UPDATE reminders SET next_at = ${moment}::timestamptz + interval '1 day' FROM (
        SELECT endpoint, next_at AS due_at FROM reminders
        WHERE next_at <= ${moment} OR next_at > ${moment}::timestamptz + interval '2 days'
        ORDER BY has_arrived DESC, failures, next_at LIMIT ${takenAtOnce} FOR UPDATE SKIP LOCKED
      ) AS due WHERE reminders.endpoint = due.endpoint RETURNING reminders.*, due.due_at`.execute(database);
    if (rows.length === 0) break;
    for (const reminder of rows) {
      const handled = handle(reminder, ground, keys).finally(() => underWay.delete(handled));
      underWay.add(handled);
    }
    while (underWay.size > mostUnderWay - takenAtOnce) await Promise.race(underWay);
  }
  await Promise.all(underWay);
}

async function handle(
  reminder: Reminder,
  { database, settings, now }: Ground<ReminderTables>,
  keys: PushKeys,
) {
  const { endpoint, time_zone: timeZone, finished_day } = reminder;
  const lateMs = now() - reminder.due_at.getTime();
  const isWanted = lateMs >= 0 && lateMs < latestMs && (finished_day ?? "") < studyDayThere(now(), timeZone);
  const outcome = isWanted ? await push(reminder, keys, settings) : undefined;
  const failures = outcome === "failed" ? reminder.failures + 1 : outcome === "sent" ? 0 : reminder.failures;
  if (outcome === "gone" || failures >= mostFailures)
    await database.deleteFrom("reminders").where("endpoint", "=", endpoint).execute();
  else
    await database
      .updateTable("reminders")
      .set({
        next_at: new Date(nextReminder({ ...reminder, timeZone }, now())),
        has_arrived: reminder.has_arrived || outcome === "sent",
        failures,
      })
      .where("endpoint", "=", endpoint)
      .execute();
}

/** Only the push service itself can say that a phone is gone: names and networks fail for a while. */
async function push(
  { endpoint, p256dh, auth, language }: Reminder,
  { publicKey, privateKey }: PushKeys,
  { pushContact, pushesNearby }: Ground["settings"],
): Promise<"sent" | "gone" | "failed"> {
  try {
    if (!pushesNearby && !mayBePublic(endpoint)) return "gone";
    const message: PushedReminder = { title: texts.title[language], body: texts.body[language] };
    const { headers, body } = generateRequestDetails(
      { endpoint, keys: { p256dh, auth } },
      JSON.stringify(message),
      // A phone that is off for longer hears of it tomorrow.
      { vapidDetails: { subject: pushContact, publicKey, privateKey }, TTL: 2 * 3600, urgency: "high" },
    );
    const status = await post(endpoint, { headers, agent: pushesNearby ? undefined : publicAgent }, body);
    if (status === 404 || status === 410) return "gone";
    const isTaken = status >= 200 && status < 300;
    if (!isTaken) serverLog.info(`A push service refused a reminder with ${status}`);
    return isTaken ? "sent" : "failed";
  } catch (error) {
    serverLog.info(`A reminder could not be sent: ${error instanceof Error ? error.message : error}`);
    return "failed";
  }
}

/** Gives the status of the answer; nobody reads the rest. */
function post(url: string, options: RequestOptions, body: Buffer | null): Promise<number> {
  const { request } = url.startsWith("https:") ? https : http;
  return new Promise((resolve, reject) => {
    const signal = AbortSignal.timeout(10_000);
    request(url, { ...options, method: "POST", signal }, (answer) => {
      answer.on("error", () => {}).resume();
      resolve(answer.statusCode!);
    })
      .on("error", reject)
      .end(body);
  });
}
