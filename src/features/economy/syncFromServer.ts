import { AppLogger } from "../../core/AppLogger";
import { AuthNotifier } from "../../core/net/AuthNotifier";
import { accountUid } from "../../core/net/accountUid";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { fetchEnergyProfile } from "../../core/net/contract/economy";
import { atom } from "../../core/state/atom";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { appClockProvider } from "./AppClock";
import { recordCheckIn, takeOverDay } from "./DailyStudyTracker";
import {
  afterReport,
  type EnergyProfile,
  readEnergyProfile,
  type ToldFigures,
  withToldFigures,
} from "./EnergyProfile";
import { EnergyProfileNotifier, presentProfile } from "./EnergyProfileNotifier";
import { economyDay } from "./economyDay";
import { type StudyReport, sendReports, takeOverReports, unsentReports } from "./studyReports";

/** In one go: all of it reaches the disk, or nothing does. */
const takeOverGuest = atom(null, (get, set): void => {
  const profile = presentProfile(get);
  const isGuests = profile.userId === 0;
  set(takeOverReports, { date: economyDay(get), guestXp: isGuests ? profile.userXp : 0 });
  set(takeOverDay);
  if (isGuests) set(EnergyProfileNotifier, { ...profile, userId: get(accountUid) });
});

const lastSync = atom(Number.NEGATIVE_INFINITY);

/** Whoever comes back to the app so soon sees what was just fetched. */
const freshMs = 30_000;

export const syncOnReturn = atom(null, async (get, set) => {
  if (get(clockProvider).now() - get(lastSync) >= freshMs) await set(syncFromServer);
});

/** Takes over what the server knows, once it knows what was studied here. Without a network all stays as it is. */
export const syncFromServer = atom(null, async (get, set): Promise<void> => {
  await get(preferenceStoreProvider).mended;
  const { user } = get(AuthNotifier);
  if (!user) return;
  set(takeOverGuest);
  await set(sendReports);
  // Nobody knows whether the server has counted what it has not answered.
  if (get(unsentReports).length > 0) return;
  const clock = get(appClockProvider);
  try {
    let known: readonly StudyReport[];
    let fetched: EnergyProfile;
    do {
      known = get(unsentReports);
      fetched = readEnergyProfile(
        await get(apiClientProvider).call(
          fetchEnergyProfile,
          { date: economyDay(get) },
          { isBackground: true },
        ),
      );
      await set(sendReports);
      // Somebody else's by now.
      if (get(AuthNotifier).user !== user) return;
      // Nor does anybody know whether it had counted what was studied while it was asked.
    } while (get(unsentReports) !== known && get(unsentReports).length === 0);
    if (fetched.serverNowMs > 0) clock.recordServerTime(fetched.serverNowMs);
    // Where the server is, it may be yesterday still; what it has just told is what there is today.
    const today = { ...fetched, lastResetDate: economyDay(get) };
    set(EnergyProfileNotifier, get(unsentReports).reduce(afterReport, today));
    if (fetched.checkedIn) set(recordCheckIn);
    set(lastSync, get(clockProvider).now());
    AppLogger.info(
      `[Energy/Sync] 同步服务端画像完成: 能量 ${fetched.totalEnergy}, 等级=${fetched.userLevel}`,
    );
  } catch (error) {
    AppLogger.debug(`[Energy/Sync] 同步服务端画像失败: ${error}`);
  }
});

/**
 * Takes over what an answer of the server tells of energy, gems and experience. The whole profile follows: a new level changes
 * more, and nobody knows whether these figures hold a report that was sent and not answered.
 */
export const takeOverFigures = atom(null, (get, set, told: ToldFigures): void => {
  const unsent = get(unsentReports);
  if (!unsent.some(({ isClosed }) => isClosed))
    set(EnergyProfileNotifier, unsent.reduce(afterReport, withToldFigures(presentProfile(get), told)));
  void set(syncFromServer);
});
