import { AppLogger } from "../../core/AppLogger";
import { AuthNotifier, isLoggedInProvider } from "../../core/net/AuthNotifier";
import { accountUid } from "../../core/net/accountUid";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { fetchEnergyProfile } from "../../core/net/contract/economy";
import { atom } from "../../core/state/atom";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import type { Day } from "../../core/text/days";
import { appClockProvider } from "./AppClock";
import { mergeGuestDay, recordCheckIn } from "./DailyStudyTracker";
import {
  afterReport,
  type EnergyProfile,
  readEnergyProfile,
  type ServerFigures,
  withServerFigures,
} from "./EnergyProfile";
import { EnergyProfileNotifier, presentProfile } from "./EnergyProfileNotifier";
import { economyDay } from "./economyDay";
import { mergeGuestReports, type StudyReport, sendReports, unsentReports } from "./studyReports";

/** Moves what a guest has to the account. Synchronous, so that all of it is stored together or not at all. */
const mergeGuest = atom(null, (get, set): void => {
  const profile = presentProfile(get);
  const isGuest = profile.userId === 0;
  set(mergeGuestReports, { date: economyDay(get), guestXp: isGuest ? profile.userXp : 0 });
  set(mergeGuestDay);
  if (isGuest) set(EnergyProfileNotifier, { ...profile, userId: get(accountUid) });
});

const lastSync = atom(Number.NEGATIVE_INFINITY);

/** When the server's figures last arrived, in milliseconds. */
export const lastSyncProvider = atom((get) => get(lastSync));

/** If the learner returns to the app sooner than this, the last figures are still fresh. */
const freshMs = 30_000;

export const syncOnReturn = atom(null, async (get, set) => {
  if (get(clockProvider).now() - get(lastSync) >= freshMs) await set(syncFromServer);
});

/** Sends all reports, then replaces the profile by the server's. Without a network, nothing changes. */
export const syncFromServer = atom(null, async (get, set): Promise<void> => {
  await get(preferenceStoreProvider).repaired;
  const { user } = get(AuthNotifier);
  if (!user) return;
  set(mergeGuest);
  await set(sendReports);
  // The server may or may not have counted a report without a response, so its figures are no use.
  if (get(unsentReports).length > 0) return;
  const clock = get(appClockProvider);
  try {
    let reportsBefore: readonly StudyReport[];
    let fetchedProfile: EnergyProfile;
    let date: Day;
    do {
      reportsBefore = get(unsentReports);
      date = economyDay(get);
      fetchedProfile = readEnergyProfile(
        await get(apiClientProvider).call(fetchEnergyProfile, { date }, { isBackground: true }),
      );
      if (fetchedProfile.serverNowMs > 0) clock.recordServerTime(fetchedProfile.serverNowMs);
      await set(sendReports);
      // The learner has signed out meanwhile, or uses another account.
      if (get(AuthNotifier).user !== user) return;
      // Fetched again after midnight, which refills the pools, and after a report, which may not be included.
    } while (
      date !== economyDay(get) ||
      (get(unsentReports) !== reportsBefore && get(unsentReports).length === 0)
    );
    // The server's date may still be yesterday's, but its figures are for today.
    const today = { ...fetchedProfile, lastResetDate: economyDay(get) };
    set(EnergyProfileNotifier, get(unsentReports).reduce(afterReport, today));
    // Another phone of the account, in a time zone to the east, may already have the reward of the next day.
    if (fetchedProfile.checkedIn && fetchedProfile.lastResetDate === date) set(recordCheckIn);
    set(lastSync, get(clockProvider).now());
    AppLogger.info(
      `[Energy/Sync] 同步服务端画像完成: 能量 ${fetchedProfile.totalEnergy}, 等级=${fetchedProfile.userLevel}`,
    );
  } catch (error) {
    AppLogger.debug(`[Energy/Sync] 同步服务端画像失败: ${error}`);
  }
});

/**
 * Applies the energy, gems and experience of a response, unless a report is without a response: the figures
 * may or may not include it. Then fetches the whole profile, since a new level changes more.
 */
export const applyServerFigures = atom(null, (get, set, figures: ServerFigures): void => {
  // The response arrived after a logout. The next account would take over the figures as a guest's.
  if (!get(isLoggedInProvider)) return;
  const unsent = get(unsentReports);
  if (!unsent.some(({ isClosed }) => isClosed))
    set(EnergyProfileNotifier, unsent.reduce(afterReport, withServerFigures(presentProfile(get), figures)));
  void set(syncFromServer);
});
