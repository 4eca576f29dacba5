import { AppLogger } from "../../core/AppLogger";
import { atom } from "../../core/state/atom";
import { screenLanguageProvider } from "../../core/state/effectiveLocaleProvider";
import { service } from "../../core/state/service";
import { storedSetting } from "../../core/state/storedSetting";
import { AppToast } from "../../core/ui/AppToast";
import { deviceNotifications, type LocalNotificationService } from "../../platform/notifications";
import { texts } from "./texts";

export interface StudyReminderSettings {
  readonly enabled: boolean;
  readonly hour: number;
  readonly minute: number;
}

export const localNotificationProvider = service<LocalNotificationService>("localNotificationProvider", () =>
  deviceNotifications(),
);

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

/** What the learner chose. `enabled` is only true while the device holds the reminder. */
export const studyReminderProvider = atom((get) => get(settings));

const schedule = atom(null, async (get, set, wanted: StudyReminderSettings) => {
  const language = get(screenLanguageProvider);
  const notifications = get(localNotificationProvider);
  try {
    await notifications.scheduleDailyStudyReminder({
      hour: wanted.hour,
      minute: wanted.minute,
      title: texts.studyReminder[language],
      body: texts.reminderBody[language],
    });
    set(settings, wanted);
  } catch (error) {
    AppLogger.error("注册每日学习提醒失败", error);
    // What the device still holds of the reminder before would go on ringing while the switch says off.
    await notifications
      .cancelDailyStudyReminder()
      .catch((reason) => AppLogger.error("取消每日学习提醒定时任务失败", reason));
    set(settings, { ...wanted, enabled: false });
    AppToast.error(texts.reminderFailed);
  }
});

export const setStudyReminderTime = atom(
  null,
  async (get, set, time: Pick<StudyReminderSettings, "hour" | "minute">) => {
    const wanted = { ...get(settings), ...time };
    if (wanted.enabled) await set(schedule, wanted);
    else set(settings, wanted);
  },
);

export const setStudyReminderEnabled = atom(null, async (get, set, enabled: boolean) => {
  const notifications = get(localNotificationProvider);
  if (!enabled) {
    await notifications.cancelDailyStudyReminder();
    set(settings, { ...get(settings), enabled });
  } else if (await notifications.requestNotificationPermission()) {
    await set(schedule, { ...get(settings), enabled });
  } else {
    AppToast.error(texts.reminderNotAllowed);
  }
});

/** For each start of the app: the device only holds the reminders of the next weeks. */
export const renewStudyReminder = atom(null, async (get, set) => {
  if (get(settings).enabled) await set(schedule, get(settings));
});
