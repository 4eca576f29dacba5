import {
  deleteReminder,
  reminderKey,
  saveFreeDays,
  saveReminder,
} from "../../src/core/net/contract/reminders";
import type { Text } from "../../src/core/text/Text";
import { badRequest, tooManyRequests } from "../core/Refusal";
import { type AttemptTables, exceedsRateLimit } from "../core/rateLimit";
import { defineFeature } from "../core/ServerFeature";
import { nextReminder, studyDayThere } from "./nextReminder";
import { mayBePublic } from "./publicAgent";
import { readPushKeys } from "./pushKeys";
import { sendDueReminders } from "./sendDueReminders";
import { type ReminderTables, reminderMigrations } from "./tables";

/** Rate limit for a network, such as a school's. Invented addresses stay in the database for two weeks. */
const maxNew = { network: 5000, per: "day" } as const;
const tooManyNew: Text = {
  zh: "此网络今天新开启的提醒过多，请明天再试",
  en: "Too many new reminders from this network today. Please try again tomorrow.",
};

/** The daily study reminder. The server sends it, because browsers cannot schedule notifications. */
export const reminders = defineFeature<ReminderTables & AttemptTables>({
  name: "reminders",
  migrations: reminderMigrations,
  serve(api, context) {
    const { database, settings, now } = context;
    const keys = readPushKeys(settings.dataFolder);

    api.handle(reminderKey, () => ({ public_key: keys.publicKey }));

    api.handle(saveReminder, async ({ time_zone, ...reminder }) => {
      if (!settings.pushesNearby && !mayBePublic(reminder.endpoint)) throw badRequest("endpoint");
      const values = {
        ...reminder,
        time_zone,
        next_at: new Date(nextReminder({ ...reminder, timeZone: time_zone }, now())),
      };
      const updated = await database
        .updateTable("reminders")
        .set(values)
        .where("endpoint", "=", reminder.endpoint)
        .returning("endpoint")
        .executeTakeFirst();
      // Not counted by the rate limit: phones send their reminder again at every start of the app.
      if (updated) return;
      if (await exceedsRateLimit("new reminders", { database, now: now(), limit: maxNew }))
        throw tooManyRequests(tooManyNew);
      await database
        .insertInto("reminders")
        .values(values)
        .onConflict((conflict) => conflict.column("endpoint").doUpdateSet(values))
        .execute();
    });

    api.handle(deleteReminder, async ({ endpoint }) => {
      await database.deleteFrom("reminders").where("endpoint", "=", endpoint).execute();
    });

    // A number of days instead of a date, because the phone's clock may be wrong.
    api.handle(saveFreeDays, async ({ endpoint, free_days }) => {
      const reminder = await database
        .selectFrom("reminders")
        .select("time_zone")
        .where("endpoint", "=", endpoint)
        .executeTakeFirst();
      if (!reminder) return;
      await database
        .updateTable("reminders")
        .set({ finished_day: studyDayThere(now(), reminder.time_zone, free_days - 1) })
        .where("endpoint", "=", endpoint)
        .execute();
    });
  },
  eachMinute: sendDueReminders,
});
