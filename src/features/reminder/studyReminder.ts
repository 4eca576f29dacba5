import { AppLogger } from "../../core/AppLogger";
import { appDatabaseProvider, collectionChangeCounter } from "../../core/db/appDatabaseProvider";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { dropReminder, keepReminder, reminderKey, tellFreeDays } from "../../core/net/contract/reminders";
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

/** What the learner chose. `enabled` is only true once the server has taken the reminder. */
export const studyReminderProvider = atom((get) => get(settings));

/** Of the phone itself, where the server has no part in it. */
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

/** The learner wants a reminder, and the phone is still fetching what will show it. */
export const isPreparingReminder = atom(false);

/** Tells the server where and when to remind this phone. */
const schedule = atom(null, async (get, set, wanted: StudyReminderSettings, isBackground?: boolean) => {
  const client = get(apiClientProvider);
  const push = get(pushMessagesProvider);
  set(isPreparingReminder, true);
  await push
    .prepared()
    .catch(failsWith(texts.notPrepared))
    .finally(() => set(isPreparingReminder, false));
  const { public_key } = await client.call(reminderKey, undefined, { isBackground });
  const address = await push.subscribe(public_key).catch(failsWith(texts.noPushService));
  const reminder = {
    ...address,
    hour: wanted.hour,
    minute: wanted.minute,
    time_zone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    language: get(screenLanguageProvider),
  };
  await client.call(keepReminder, reminder, { isBackground });
  set(settings, wanted);
  void set(reportFreeDays);
});

function sayFailure(error: unknown) {
  AppLogger.warning("注册每日学习提醒失败", error);
  AppToast.error(error instanceof PhoneFailure ? error.text : errorText(error));
}

export const setStudyReminderTime = atom(
  null,
  async (get, set, time: Pick<StudyReminderSettings, "hour" | "minute">) => {
    const wanted = { ...get(settings), ...time };
    if (wanted.enabled) await set(schedule, wanted).catch(sayFailure);
    else set(settings, wanted);
  },
);

export const setStudyReminderEnabled = atom(null, async (get, set, enabled: boolean) => {
  const push = get(pushMessagesProvider);
  const wanted = { ...get(settings), enabled };
  if (!enabled) {
    const address = await push.address();
    // Without it, the server's messages come to nothing, also where it does not hear of this.
    await push.unsubscribe();
    set(settings, wanted);
    if (address)
      await get(apiClientProvider)
        .call(dropReminder, { endpoint: address.endpoint }, { isBackground: true })
        .catch((error) => AppLogger.warning("取消每日学习提醒定时任务失败", error));
  } else if (await push.requestNotificationPermission()) await set(schedule, wanted).catch(sayFailure);
  else AppToast.error(texts.notAllowed);
});

/** For each start of the app: the phone may be in another time zone, or speak another language, and addresses change. */
export const renewStudyReminder = atom(null, async (get, set) => {
  if (!get(settings).enabled) return;
  await set(schedule, get(settings), true).catch((error) => {
    AppLogger.warning("注册每日学习提醒失败", error);
    // Without a network, the server still knows the last one.
    if (error instanceof PhoneFailure) set(settings, { ...get(settings), enabled: false });
  });
});

/** So nobody is reminded of cards where none are due. */
const reportFreeDays = atom(null, async (get) => {
  if (!get(settings).enabled) return;
  try {
    const today = { limits: get(StudyLimitsNotifier), now: get(clockProvider).now() };
    const free_days = await countFreeDays(get(appDatabaseProvider), today);
    const address = await get(pushMessagesProvider).address();
    if (!address) return;
    const told = { endpoint: address.endpoint, free_days };
    await get(apiClientProvider).call(tellFreeDays, told, { isBackground: true });
  } catch (error) {
    AppLogger.info(`[Reminder] The server did not hear of the next day with cards: ${error}`);
  }
});

/** Several changes may come together. */
const restMs = 1000;

/** Keeps the server informed for as long as the app is open: of this phone, and of days without cards. */
export function connectReminder({ set, sub }: Container) {
  void set(renewStudyReminder);
  let timer: ReturnType<typeof setTimeout>;
  sub(collectionChangeCounter, () => {
    clearTimeout(timer);
    timer = setTimeout(() => void set(reportFreeDays), restMs);
  });
}
