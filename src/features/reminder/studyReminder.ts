import { AppLogger } from "../../core/AppLogger";
import { appDatabaseProvider } from "../../core/db/appDatabaseProvider";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { dropReminder, finishStudyDay, keepReminder, reminderKey } from "../../core/net/contract/reminders";
import { atom } from "../../core/state/atom";
import { screenLanguageProvider } from "../../core/state/effectiveLocaleProvider";
import { service } from "../../core/state/service";
import { clockProvider } from "../../core/state/services";
import { storedSetting } from "../../core/state/storedSetting";
import { errorText } from "../../core/text/errorText";
import { AppToast } from "../../core/ui/AppToast";
import { devicePushMessages, type PushMessages } from "../../platform/pushMessages";
import { readDeckDue } from "../schedule/deckDue";
import { allDecks } from "../schedule/decksToday";
import { StudyLimitsNotifier } from "../schedule/StudyLimits";
import { studyDayOf } from "../schedule/studyDay";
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

class NoPushService extends Error {}

/** Tells the server where and when to remind this phone. */
const schedule = atom(null, async (get, set, wanted: StudyReminderSettings, isBackground?: boolean) => {
  const client = get(apiClientProvider);
  const { public_key } = await client.call(reminderKey, undefined, { isBackground });
  const address = await get(pushMessagesProvider)
    .subscribe(public_key)
    .catch((error) => {
      throw new NoPushService(String(error));
    });
  const reminder = {
    ...address,
    hour: wanted.hour,
    minute: wanted.minute,
    time_zone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    language: get(screenLanguageProvider),
  };
  await client.call(keepReminder, reminder, { isBackground });
  set(settings, wanted);
});

function sayFailure(error: unknown) {
  AppLogger.warning("注册每日学习提醒失败", error);
  AppToast.error(error instanceof NoPushService ? texts.noPushService : errorText(error));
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
    if (error instanceof NoPushService) set(settings, { ...get(settings), enabled: false });
  });
});

const reportedDay = atom<string | undefined>(undefined);

/** Call it when the learner has studied: who has nothing left to do today is not reminded of it. */
export const reportFinishedDay = atom(null, async (get, set) => {
  const now = get(clockProvider).now();
  const day = studyDayOf(now);
  if (!get(settings).enabled || get(reportedDay) === day) return;
  try {
    const dues = await readDeckDue(get(appDatabaseProvider), { limits: get(StudyLimitsNotifier), now });
    const today = dues.get(allDecks);
    const address = await get(pushMessagesProvider).address();
    if (!today || !address || today.remaining.toRepeat + today.remaining.new > 0) return;
    const finished = { endpoint: address.endpoint, day };
    await get(apiClientProvider).call(finishStudyDay, finished, { isBackground: true });
    set(reportedDay, day);
  } catch (error) {
    AppLogger.info(`[Reminder] The server did not hear of the finished day: ${error}`);
  }
});
