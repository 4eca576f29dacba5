import { AppLogger } from "../../core/AppLogger";
import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { deleteReminder, reminderKey, saveFreeDays, saveReminder } from "../../core/net/contract/reminders";
import { atom } from "../../core/state/atom";
import type { Container } from "../../core/state/createContainer";
import { screenLanguageProvider } from "../../core/state/effectiveLocaleProvider";
import { service } from "../../core/state/service";
import { clockProvider } from "../../core/state/services";
import { storedSetting } from "../../core/state/storedSetting";
import { errorText } from "../../core/text/errorText";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { devicePushMessages, type PushMessages } from "../../platform/pushMessages";
import { StudyLimitsNotifier } from "../schedule/StudyLimits";
import { countFreeDays } from "./countFreeDays";
import { texts } from "./texts";

export interface StudyReminderSettings {
  readonly enabled: boolean;
  readonly hour: number;
  readonly minute: number;
}

type ReminderChange = Partial<StudyReminderSettings>;

export const pushMessagesProvider = service<PushMessages>("pushMessagesProvider", () => devicePushMessages());

const settings = storedSetting<StudyReminderSettings>({
  read: (store) => ({
    enabled: store.getBoolean("study_reminder_enabled") ?? false,
    hour: store.getNumber("study_reminder_hour") ?? 8,
    minute: store.getNumber("study_reminder_minute") ?? 0,
  }),
  write: (store, { enabled, hour, minute }) => {
    store.set("study_reminder_enabled", enabled);
    store.set("study_reminder_hour", hour);
    store.set("study_reminder_minute", minute);
  },
});

/** The learner's settings. `enabled` is only true once the server has stored the reminder. */
export const studyReminderProvider = atom((get) => get(settings));

/** An error of the phone, not of the server. */
class PhoneFailure extends Error {
  constructor(
    readonly text: Text,
    cause: unknown,
  ) {
    super(String(cause));
  }
}
const failsWith = (text: Text) => (cause: unknown) => {
  throw new PhoneFailure(text, cause);
};

/** Whether the learner wants a reminder, but the phone is still downloading the code that will show it. */
export const isPreparingReminder = atom(false);

/** Tells the server where and when to send reminders. Stores the change once the server has it. */
const schedule = atom(null, async (get, set, change: ReminderChange, isBackground?: boolean) => {
  const client = get(apiClientProvider);
  const push = get(pushMessagesProvider);
  set(isPreparingReminder, true);
  await push
    .waitForServiceWorker()
    .catch(failsWith(texts.notPrepared))
    .finally(() => set(isPreparingReminder, false));
  const { public_key } = await client.call(reminderKey, undefined, { isBackground });
  const address = await push.subscribe(public_key).catch(failsWith(texts.noPushService));
  let sent: StudyReminderSettings;
  do {
    // Read only now: the learner may have chosen another time meanwhile, or switched the reminder off.
    sent = { ...get(settings), ...change };
    if (!sent.enabled) return;
    const reminder = {
      ...address,
      hour: sent.hour,
      minute: sent.minute,
      time_zone: Intl.DateTimeFormat().resolvedOptions().timeZone,
      language: get(screenLanguageProvider),
    };
    await client.call(saveReminder, reminder, { isBackground });
    set(settings, { ...get(settings), ...change });
    // Sent again if the learner has chosen another time during the request.
  } while (get(settings).hour !== sent.hour || get(settings).minute !== sent.minute);
  void set(reportFreeDays);
});

function showFailure(error: unknown) {
  AppLogger.warning("注册每日学习提醒失败", error);
  AppToast.error(error instanceof PhoneFailure ? error.text : errorText(error));
}

export const setStudyReminderTime = atom(
  null,
  async (get, set, time: Pick<StudyReminderSettings, "hour" | "minute">) => {
    if (get(settings).enabled) await set(schedule, time).catch(showFailure);
    else set(settings, { ...get(settings), ...time });
  },
);

export const setStudyReminderEnabled = atom(null, async (get, set, enabled: boolean) => {
  const push = get(pushMessagesProvider);
  if (!enabled) {
    const address = await push.address();
    // Ends the reminders, even if the server cannot be reached.
    await push.unsubscribe();
    set(settings, { ...get(settings), enabled });
    if (address)
      await get(apiClientProvider)
        .call(deleteReminder, { endpoint: address.endpoint }, { isBackground: true })
        .catch((error) => AppLogger.warning("取消每日学习提醒定时任务失败", error));
  } else if (await push.requestNotificationPermission()) await set(schedule, { enabled }).catch(showFailure);
  else AppToast.error(texts.notAllowed);
});

/** Runs at each start of the app, since time zone, language and push address may have changed. */
export const refreshStudyReminder = atom(null, async (get, set) => {
  if (!get(settings).enabled) return;
  await set(schedule, {}, true).catch((error) => {
    AppLogger.warning("注册每日学习提醒失败", error);
    // Other errors come from the network or the server, which still has the last reminder.
    if (error instanceof PhoneFailure) set(settings, { ...get(settings), enabled: false });
  });
});

/** Tells the server for how many days no cards are due, so that it sends no reminders. */
const reportFreeDays = atom(null, async (get) => {
  if (!get(settings).enabled) return;
  try {
    const today = { limits: get(StudyLimitsNotifier), now: get(clockProvider).now() };
    const free_days = await countFreeDays(get(appDatabaseProvider), today);
    const address = await get(pushMessagesProvider).address();
    if (!address) return;
    const report = { endpoint: address.endpoint, free_days };
    await get(apiClientProvider).call(saveFreeDays, report, { isBackground: true });
  } catch (error) {
    AppLogger.info(`[Reminder] Could not report the next day with cards: ${error}`);
  }
});

/** Debounces the report, since several changes often come together. */
const debounceMs = 1000;

/** Keeps the server informed while the app is open: of the reminder, and of days without cards. */
export function connectReminder({ set, sub }: Container) {
  void set(refreshStudyReminder);
  let timer: ReturnType<typeof setTimeout>;
  sub(collectionChangeCounter, () => {
    clearTimeout(timer);
    timer = setTimeout(() => void set(reportFreeDays), debounceMs);
  });
}
