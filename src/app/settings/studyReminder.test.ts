import { beforeEach, expect, it } from "vitest";
import { createContainer } from "../../core/state/createContainer";
import { systemLocaleProvider } from "../../core/state/effectiveLocaleProvider";
import { preferenceStoreProvider } from "../../core/state/services";
import type { DailyReminder, LocalNotificationService } from "../../platform/notifications";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import {
  localNotificationProvider,
  renewStudyReminder,
  setStudyReminderEnabled,
  setStudyReminderTime,
  studyReminderProvider,
} from "./studyReminder";

/** A phone that holds one reminder, allows notifications or not, and may refuse the next one. */
class Phone implements LocalNotificationService {
  held?: DailyReminder;
  allows = true;
  accepts = true;
  canSchedule = () => true;
  requestNotificationPermission = async () => this.allows;
  async scheduleDailyStudyReminder(reminder: DailyReminder) {
    if (!this.accepts) throw new Error("no exact alarms");
    this.held = reminder;
  }
  async cancelDailyStudyReminder() {
    this.held = undefined;
  }
}

let phone: Phone;
const preferences = memoryPreferenceStore();
const start = () =>
  createContainer([
    preferenceStoreProvider.provide(preferences),
    localNotificationProvider.provide(phone),
    systemLocaleProvider.provide(new Intl.Locale("en-US")),
  ]);

beforeEach(() => {
  phone = new Phone();
  for (const key of ["enabled", "hour", "minute"]) preferences.remove(`study_reminder_${key}`);
});

it("is off at eight, keeps a new time, and holds it from the moment it is switched on", async () => {
  const app = start();
  expect(app.get(studyReminderProvider)).toEqual({ enabled: false, hour: 8, minute: 0 });
  await app.set(setStudyReminderTime, { hour: 7, minute: 5 });
  expect(phone.held).toBeUndefined();
  await app.set(setStudyReminderEnabled, true);
  expect(phone.held).toMatchObject({ hour: 7, minute: 5, title: "Study Reminder" });
  expect(start().get(studyReminderProvider)).toEqual({ enabled: true, hour: 7, minute: 5 });
  await app.set(setStudyReminderEnabled, false);
  expect(phone.held).toBeUndefined();
  expect(app.get(studyReminderProvider).enabled).toBe(false);
});

it("stays off without the permission", async () => {
  phone.allows = false;
  const app = start();
  await app.set(setStudyReminderEnabled, true);
  expect(app.get(studyReminderProvider).enabled).toBe(false);
});

it("never shows on when the phone took no reminder", async () => {
  phone.accepts = false;
  const app = start();
  await app.set(setStudyReminderEnabled, true);
  expect(app.get(studyReminderProvider).enabled).toBe(false);

  phone.accepts = true;
  await app.set(setStudyReminderEnabled, true);
  phone.accepts = false;
  await app.set(setStudyReminderTime, { hour: 21, minute: 0 });
  expect(app.get(studyReminderProvider)).toEqual({ enabled: false, hour: 21, minute: 0 });
  expect(phone.held).toBeUndefined();
});

it("hands the next weeks to the phone at each start", async () => {
  await start().set(setStudyReminderEnabled, true);
  phone.held = undefined;
  await start().set(renewStudyReminder);
  expect(phone.held).toMatchObject({ hour: 8, minute: 0 });
});
