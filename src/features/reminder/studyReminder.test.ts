import { beforeEach, expect, it, vi } from "vitest";
import type { ApiClient } from "../../core/net/ApiClient";
import { ApiException, networkErrorCodes } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { dropReminder, keepReminder, reminderKey } from "../../core/net/contract/reminders";
import { createContainer } from "../../core/state/createContainer";
import { systemLocaleProvider } from "../../core/state/effectiveLocaleProvider";
import { preferenceStoreProvider } from "../../core/state/services";
import { memoryPreferenceStore } from "../../platform/PreferenceStore";
import type { PushAddress, PushMessages } from "../../platform/pushMessages";
import {
  isPreparingReminder,
  pushMessagesProvider,
  refreshStudyReminder,
  setStudyReminderEnabled,
  setStudyReminderTime,
  studyReminderProvider,
} from "./studyReminder";

/** A phone that can forbid notifications, or fail to reach its push service. */
class Phone implements PushMessages {
  allows = true;
  reaches = true;
  preparing = Promise.resolve();
  held?: PushAddress;
  canReceive = () => true;
  requestNotificationPermission = async () => this.allows;
  prepared = () => this.preparing;
  async subscribe(publicKey: string) {
    if (!this.reaches) throw new Error("push service not available");
    this.held = { endpoint: "https://push.example/1", p256dh: publicKey, auth: "a" };
    return this.held;
  }
  address = async () => this.held;
  async unsubscribe() {
    this.held = undefined;
  }
}

/** The reminder that the server has stored, or `undefined`. */
let known: unknown;
let isOnline = true;
const server = {
  async call(asked: unknown, request: unknown) {
    if (!isOnline) throw new ApiException(networkErrorCodes.noConnection, "offline");
    if (asked === reminderKey) return { public_key: "key" };
    if (asked === keepReminder) known = request;
    if (asked === dropReminder) known = undefined;
    return undefined;
  },
} as unknown as ApiClient;

let phone: Phone;
const preferences = memoryPreferenceStore();
const start = () =>
  createContainer([
    preferenceStoreProvider.provide(preferences),
    pushMessagesProvider.provide(phone),
    apiClientProvider.provide(server),
    systemLocaleProvider.provide(new Intl.Locale("en-US")),
  ]);

beforeEach(() => {
  phone = new Phone();
  known = undefined;
  isOnline = true;
  for (const key of ["enabled", "hour", "minute"]) preferences.remove(`study_reminder_${key}`);
});

it("is off by default, keeps a new time, and reaches the server once it is switched on", async () => {
  const app = start();
  expect(app.get(studyReminderProvider)).toEqual({ enabled: false, hour: 8, minute: 0 });
  await app.set(setStudyReminderTime, { hour: 7, minute: 5 });
  expect(known).toBeUndefined();
  await app.set(setStudyReminderEnabled, true);
  expect(known).toMatchObject({ hour: 7, minute: 5, language: "en", endpoint: "https://push.example/1" });
  expect(start().get(studyReminderProvider)).toEqual({ enabled: true, hour: 7, minute: 5 });
  await app.set(setStudyReminderEnabled, false);
  expect([known, phone.held]).toEqual([undefined, undefined]);
  expect(app.get(studyReminderProvider).enabled).toBe(false);
});

it.each<[string, () => void]>([
  ["the permission", () => (phone.allows = false)],
  ["a push service", () => (phone.reaches = false)],
  ["the server", () => (isOnline = false)],
  ["the whole app", () => (phone.preparing = Promise.reject(new Error("a file is missing")))],
])("stays off without %s", async (_, take) => {
  take();
  const app = start();
  await app.set(setStudyReminderEnabled, true);
  expect(app.get(studyReminderProvider).enabled).toBe(false);
});

it("waits until the phone has downloaded the app, shows this, and uses a time chosen meanwhile", async () => {
  let fetched = () => {};
  phone.preparing = new Promise<void>((resolve) => (fetched = resolve));
  const app = start();
  const switching = app.set(setStudyReminderEnabled, true);
  await vi.waitFor(() => expect(app.get(isPreparingReminder)).toBe(true));
  expect(known).toBeUndefined();
  await app.set(setStudyReminderTime, { hour: 21, minute: 30 });
  fetched();
  await switching;
  expect(app.get(isPreparingReminder)).toBe(false);
  expect(known).toMatchObject({ hour: 21, minute: 30 });
  expect(app.get(studyReminderProvider)).toEqual({ enabled: true, hour: 21, minute: 30 });
});

it("keeps showing the server's time if a change did not reach it", async () => {
  const app = start();
  await app.set(setStudyReminderEnabled, true);
  isOnline = false;
  await app.set(setStudyReminderTime, { hour: 21, minute: 0 });
  expect(app.get(studyReminderProvider)).toEqual({ enabled: true, hour: 8, minute: 0 });
});

it("is sent again at each start, and stays on without a network", async () => {
  await start().set(setStudyReminderEnabled, true);
  known = undefined;
  await start().set(refreshStudyReminder);
  expect(known).toMatchObject({ hour: 8, minute: 0 });
  isOnline = false;
  const app = start();
  await app.set(refreshStudyReminder);
  expect(app.get(studyReminderProvider).enabled).toBe(true);
});

it("stays off if the learner switches it off while a start is still sending it", async () => {
  await start().set(setStudyReminderEnabled, true);
  const app = start();
  const starting = app.set(refreshStudyReminder);
  await app.set(setStudyReminderEnabled, false);
  await starting;
  expect([app.get(studyReminderProvider).enabled, known]).toEqual([false, undefined]);
});
