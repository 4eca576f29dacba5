import http, { type RequestOptions } from "node:http";
import https from "node:https";
import { type Selectable, sql } from "kysely";
import { generateRequestDetails } from "web-push";
import type { PushedReminder } from "../../src/core/net/contract/reminders";
import type { Texts } from "../../src/core/text/Text";
import type { ServerContext } from "../core/ServerFeature";
import { serverLog } from "../core/serverLog";
import { nextReminder, studyDayThere } from "./nextReminder";
import { mayBePublic, publicAgent } from "./publicAgent";
import { type PushKeys, readPushKeys } from "./pushKeys";
import type { ReminderTables } from "./tables";

const texts = {
  title: { zh: "学习提醒", en: "Study Reminder" },
  body: {
    zh: "今天还有待复习的卡片，保持连续学习习惯吧！",
    en: "Cards are waiting for you today. Keep your streak going!",
  },
} satisfies Texts;

/** After downtime, reminders that are later than this are skipped. */
const maxDelayMs = 10 * 60_000;
const batchSize = 100;
/** Some push services may not respond. Other reminders do not wait for them. */
const maxInProgress = 500;
/**
 * Failures in a row before an address is deleted. Otherwise, invented ones would keep the server busy for
 * ever. A phone sends its own again at each start.
 */
const maxFailures = 14;

type Reminder = Selectable<ReminderTables["reminders"]> & { due_at: Date };

/**
 * Sends the reminders that are due. Several servers can do so in parallel: each claims its reminders by
 * moving them to the next day, so none is sent twice, even after a crash. Times more than two days ahead come
 * from a clock that was ahead, and are corrected.
 */
export async function sendDueReminders(context: ServerContext<ReminderTables>): Promise<void> {
  const { database, settings, now } = context;
  const keys = readPushKeys(settings.dataFolder);
  const inProgress = new Set<Promise<void>>();
  for (;;) {
    const moment = new Date(now());
    const { rows } = await sql<Reminder>`
      UPDATE reminders SET next_at = ${moment}::timestamptz + interval '1 day' FROM (
        SELECT endpoint, next_at AS due_at FROM reminders
        WHERE next_at <= ${moment} OR next_at > ${moment}::timestamptz + interval '2 days'
        ORDER BY has_arrived DESC, failures, next_at LIMIT ${batchSize} FOR UPDATE SKIP LOCKED
      ) AS due WHERE reminders.endpoint = due.endpoint RETURNING reminders.*, due.due_at`.execute(database);
    if (rows.length === 0) break;
    for (const reminder of rows) {
      const handled = handle(reminder, context, keys).finally(() => inProgress.delete(handled));
      inProgress.add(handled);
    }
    while (inProgress.size > maxInProgress - batchSize) await Promise.race(inProgress);
  }
  await Promise.all(inProgress);
}

async function handle(
  reminder: Reminder,
  { database, settings, now }: ServerContext<ReminderTables>,
  keys: PushKeys,
) {
  const { endpoint, time_zone: timeZone, finished_day } = reminder;
  const lateMs = now() - reminder.due_at.getTime();
  const isDue = lateMs >= 0 && lateMs < maxDelayMs && (finished_day ?? "") < studyDayThere(now(), timeZone);
  const outcome = isDue ? await push(reminder, keys, settings) : undefined;
  const failures = outcome === "failed" ? reminder.failures + 1 : outcome === "sent" ? 0 : reminder.failures;
  if (outcome === "gone" || failures >= maxFailures)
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

/** Only the push service knows that a phone is gone. DNS and network errors may be temporary. */
async function push(
  { endpoint, p256dh, auth, language }: Reminder,
  { publicKey, privateKey }: PushKeys,
  { pushContact, pushesNearby }: ServerContext["settings"],
): Promise<"sent" | "gone" | "failed"> {
  try {
    if (!pushesNearby && !mayBePublic(endpoint)) return "gone";
    const message: PushedReminder = { title: texts.title[language], body: texts.body[language] };
    const { headers, body } = generateRequestDetails(
      { endpoint, keys: { p256dh, auth } },
      JSON.stringify(message),
      // If the phone is off for longer, it gets the next reminder tomorrow.
      { vapidDetails: { subject: pushContact, publicKey, privateKey }, TTL: 2 * 3600, urgency: "high" },
    );
    const status = await post(endpoint, { headers, agent: pushesNearby ? undefined : publicAgent }, body);
    if (status === 404 || status === 410) return "gone";
    const isAccepted = status >= 200 && status < 300;
    if (!isAccepted) serverLog.info(`A push service rejected a reminder with status ${status}`);
    return isAccepted ? "sent" : "failed";
  } catch (error) {
    serverLog.info(`A reminder could not be sent: ${error instanceof Error ? error.message : error}`);
    return "failed";
  }
}

/** Sends the message and returns the status of the response. */
function post(url: string, options: RequestOptions, body: Buffer | null): Promise<number> {
  const { request } = url.startsWith("https:") ? https : http;
  return new Promise((resolve, reject) => {
    const signal = AbortSignal.timeout(10_000);
    request(url, { ...options, method: "POST", signal }, (response) => {
      response.on("error", () => {}).resume();
      resolve(response.statusCode!);
    })
      .on("error", reject)
      .end(body);
  });
}
