import { beforeEach, expect, it, vi } from "vitest";
import type { ApiClient } from "../../core/net/ApiClient";
import { ApiException, networkErrorCodes } from "../../core/net/ApiException";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { deleteReminder, reminderKey, saveReminder } from "../../core/net/contract/reminders";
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
  isAllowed = true;
  canReachService = true;
  preparation = Promise.resolve();
  subscription?: PushAddress;
  canReceive = () => true;
  requestNotificationPermission = async () => this.isAllowed;
  waitForServiceWorker = () => this.preparation;
  async subscribe(publicKey: string) {
    if (!this.canReachService) throw new Error("push service not available");
    this.subscription = { endpoint: "https://push.example/1", p256dh: publicKey, auth: "a" };
    return this.subscription;
  }
  address = async () => this.subscription;
  async unsubscribe() {
    this.subscription = undefined;
  }
}

/** The reminder that the server has stored, or `undefined`. */
let reminder: unknown;
let isOnline = true;
const server = {
  async call(endpoint: unknown, request: unknown) {
    if (!isOnline) throw new ApiException(networkErrorCodes.noConnection, "offline");
    if (endpoint === reminderKey) return { public_key: "key" };
    if (endpoint === saveReminder) reminder = request;
    if (endpoint === deleteReminder) reminder = undefined;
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
  reminder = undefined;
  isOnline = true;
  for (const key of ["enabled", "hour", "minute"]) preferences.remove(`study_reminder_${key}`);
});

it("is off by default, keeps a new time, and reaches the server once it is switched on", async () => {
  const app = start();
  expect(app.get(studyReminderProvider)).toEqual({ enabled: false, hour: 8, minute: 0 });
  await app.set(setStudyReminderTime, { hour: 7, minute: 5 });
  expect(reminder).toBeUndefined();
  await app.set(setStudyReminderEnabled, true);
  expect(reminder).toMatchObject({ hour: 7, minute: 5, language: "en", endpoint: "https://push.example/1" });
  expect(start().get(studyReminderProvider)).toEqual({ enabled: true, hour: 7, minute: 5 });
  await app.set(setStudyReminderEnabled, false);
  expect([reminder, phone.subscription]).toEqual([undefined, undefined]);
  expect(app.get(studyReminderProvider).enabled).toBe(false);
});

it.each<[string, () => void]>([
  ["the permission", () => (phone.isAllowed = false)],
  ["a push service", () => (phone.canReachService = false)],
  ["the server", () => (isOnline = false)],
  ["the whole app", () => (phone.preparation = Promise.reject(new Error("a file is missing")))],
])("stays off without %s", async (_, removeIt) => {
  removeIt();
  const app = start();
  await app.set(setStudyReminderEnabled, true);
  expect(app.get(studyReminderProvider).enabled).toBe(false);
});

it("waits until the phone has downloaded the app, shows this, and uses a time chosen meanwhile", async () => {
  let finishDownload = () => {};
  phone.preparation = new Promise<void>((resolve) => (finishDownload = resolve));
  const app = start();
  const switching = app.set(setStudyReminderEnabled, true);
  await vi.waitFor(() => expect(app.get(isPreparingReminder)).toBe(true));
  expect(reminder).toBeUndefined();
  await app.set(setStudyReminderTime, { hour: 21, minute: 30 });
  finishDownload();
  await switching;
  expect(app.get(isPreparingReminder)).toBe(false);
  expect(reminder).toMatchObject({ hour: 21, minute: 30 });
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
  reminder = undefined;
  await start().set(refreshStudyReminder);
  expect(reminder).toMatchObject({ hour: 8, minute: 0 });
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
  expect([app.get(studyReminderProvider).enabled, reminder]).toEqual([false, undefined]);
});

it("sends a time again that the learner chose while another one was on its way to the server", async () => {
  const app = start();
  const { call } = server;
  const slowCall = vi.spyOn(server, "call").mockImplementation(async (endpoint, request) => {
    const result = await call.call(server, endpoint, request);
    if (endpoint === saveReminder) {
      slowCall.mockRestore();
      await app.set(setStudyReminderTime, { hour: 21, minute: 30 });
    }
    return result as never;
  });
  await app.set(setStudyReminderEnabled, true);
  expect(app.get(studyReminderProvider)).toEqual({ enabled: true, hour: 21, minute: 30 });
  expect(reminder).toMatchObject({ hour: 21, minute: 30 });
});
