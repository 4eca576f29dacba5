import { type Selectable, sql } from "kysely";
import { generateRequestDetails } from "web-push";
import type { PushedReminder } from "../../src/core/net/contract/reminders";
import type { Texts } from "../../src/core/text/Text";
import type { Ground } from "../frame/Subject";
import { serverLog } from "../frame/serverLog";
import { isPublicAddress } from "./isPublicAddress";
import { nextReminder, studyDayThere } from "./nextReminder";
import { type PushKeys, readPushKeys } from "./pushKeys";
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
const atOnce = 100;

type Reminder = Selectable<ReminderTables["reminders"]> & { due_at: Date };

/**
 * Sends what is due. Several servers may do so at the same time: each claims what it sends, and whoever dies meanwhile has
 * moved it to the next day already.
 */
export async function sendDueReminders(ground: Ground<ReminderTables>): Promise<void> {
  const { database, settings, now } = ground;
  const keys = readPushKeys(settings.dataFolder);
  for (;;) {
    const moment = new Date(now());
    const { rows } = await sql<Reminder>`
      UPDATE reminders SET next_at = next_at + interval '1 day' WHERE endpoint IN (
        SELECT endpoint FROM reminders WHERE next_at <= ${moment} ORDER BY next_at LIMIT ${atOnce} FOR UPDATE SKIP LOCKED
      ) RETURNING *, next_at - interval '1 day' AS due_at`.execute(database);
    if (rows.length === 0) return;
    await Promise.all(rows.map((reminder) => handle(reminder, ground, keys)));
  }
}

async function handle(
  reminder: Reminder,
  { database, settings, now }: Ground<ReminderTables>,
  keys: PushKeys,
) {
  const { endpoint, time_zone: timeZone, finished_day } = reminder;
  const isWanted =
    now() - reminder.due_at.getTime() < latestMs && (finished_day ?? "") < studyDayThere(now(), timeZone);
  const isGone = isWanted && (await push(reminder, keys, settings)) === "gone";
  if (isGone) await database.deleteFrom("reminders").where("endpoint", "=", endpoint).execute();
  else
    await database
      .updateTable("reminders")
      .set({ next_at: new Date(nextReminder({ ...reminder, timeZone }, now())) })
      .where("endpoint", "=", endpoint)
      .execute();
}

async function push(
  { endpoint, p256dh, auth, language }: Reminder,
  { publicKey, privateKey }: PushKeys,
  { pushContact, pushesNearby }: Ground["settings"],
): Promise<"sent" | "gone" | "failed"> {
  try {
    if (!pushesNearby && !(await isPublicAddress(endpoint))) return "gone";
    const message: PushedReminder = { title: texts.title[language], body: texts.body[language] };
    const { headers, body } = generateRequestDetails(
      { endpoint, keys: { p256dh, auth } },
      JSON.stringify(message),
      // A phone that is off for longer hears of it tomorrow.
      { vapidDetails: { subject: pushContact, publicKey, privateKey }, TTL: 2 * 3600, urgency: "high" },
    );
    const answer = await fetch(endpoint, {
      method: "POST",
      headers: Object.entries(headers as Record<string, string | number>)
        .filter(([name]) => name !== "Content-Length")
        .map(([name, value]): [string, string] => [name, String(value)]),
      body: new Uint8Array(body),
      redirect: "error",
      signal: AbortSignal.timeout(10_000),
    });
    await answer.body?.cancel();
    if (answer.status === 404 || answer.status === 410) return "gone";
    if (!answer.ok) serverLog.info(`A push service refused a reminder with ${answer.status}`);
    return answer.ok ? "sent" : "failed";
  } catch (error) {
    serverLog.info(`A reminder could not be sent: ${error instanceof Error ? error.message : error}`);
    return "failed";
  }
}
