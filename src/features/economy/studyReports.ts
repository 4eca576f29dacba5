import { AppLogger } from "../../core/AppLogger";
import { ApiException, isAboutSignature } from "../../core/net/ApiException";
import { accountUid } from "../../core/net/accountUid";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { daysOfGuest, syncStudy } from "../../core/net/contract/economy";
import { apiCodes } from "../../core/net/contract/endpoint";
import type { RewardPlacement } from "../../core/net/contract/rewards";
import { atom } from "../../core/state/atom";
import { clockProvider, preferenceStoreProvider } from "../../core/state/services";
import { readJson, writeJson } from "../../core/state/storedJson";
import { storedSetting } from "../../core/state/storedSetting";
import { addDays, type Day } from "../../core/text/days";

interface Studied {
  readonly studyCount: number;
  readonly energyConsumed: number;
  readonly studyXp: number;
  readonly gemsSpent: number;
  readonly checkedIn: boolean;
  readonly claims: readonly GrantedClaim[];
}

/** A reward that the phone has granted. By its id, the server notices if it has granted the same one. */
interface GrantedClaim {
  readonly placement: RewardPlacement;
  readonly id: string;
}

/** What was studied on one day, and the server does not know yet. */
export interface StudyReport extends Studied {
  /** An idempotency key: the server counts a report once, however often it arrives. */
  readonly id: string;
  /** The account that has studied, or 0 for a guest. */
  readonly uid: number;
  readonly date: Day;
  /** A guest's total experience at the time of the login. */
  readonly guestXp?: number;
  /** Whether the report may have been sent. Then nothing is added to it. */
  readonly isClosed: boolean;
  /** Set when first sent. The server ignores a report that arrives after one with a higher number. */
  readonly number?: number;
}

const key = "energy_unsent_study";

/** Stored until the server has them, since a learner may study offline for days. */
const storedReports = storedSetting<readonly StudyReport[]>({
  read: (store) => readJson(store, key) ?? [],
  write: (store, reports) => writeJson(store, key, reports.length > 0 ? reports : undefined),
});

const numberKey = "energy_report_number";

const lastNumber = storedSetting<number>({
  read: (store) => store.getNumber(numberKey) ?? 0,
  write: (store, number) => store.set(numberKey, number),
});

const guest = 0;

export const unsentReports = atom((get) => {
  const account = get(accountUid);
  return get(storedReports).filter(({ uid }) => uid !== guest && uid === account);
});

const noStudy: Studied = {
  studyCount: 0,
  energyConsumed: 0,
  studyXp: 0,
  gemsSpent: 0,
  checkedIn: false,
  claims: [],
};

/** Records what was studied, earned and spent, and sends it in the background, for guests after a login. */
export const reportStudy = atom(
  null,
  (get, set, { date, ...studied }: Partial<Studied> & { date: Day }): void => {
    const uid = get(accountUid);
    const openReport = get(storedReports).find(
      (report) => report.uid === uid && report.date === date && !report.isClosed,
    );
    const before = openReport ?? { ...noStudy, id: crypto.randomUUID(), uid, date, isClosed: false };
    const more = { ...noStudy, ...studied };
    const report = {
      ...before,
      studyCount: before.studyCount + more.studyCount,
      energyConsumed: before.energyConsumed + more.energyConsumed,
      studyXp: before.studyXp + more.studyXp,
      gemsSpent: before.gemsSpent + more.gemsSpent,
      checkedIn: before.checkedIn || more.checkedIn,
      claims: [...before.claims, ...more.claims],
    };
    const oldest = addDays(date, -daysOfGuest);
    const others = get(storedReports).filter(
      (each) => each !== openReport && (each.uid !== guest || each.date > oldest),
    );
    set(storedReports, [...others, report]);
    void set(sendReports);
  },
);

/**
 * Assigns a guest's reports to the account that signs in. They cost the account nothing, since the guest has
 * spent energy and gems of their own. An existing account gets the experience of the reported days, a new one
 * `guestXp`.
 */
export const mergeGuestReports = atom(
  null,
  (get, set, { date, guestXp }: { date: Day; guestXp: number }): void => {
    const uid = get(accountUid);
    const guestReports = get(storedReports).filter((report) => report.uid === guest);
    if (guestReports.length === 0 && guestXp === 0) return;
    // Closed, so that what the account earns from now on is added in another report.
    const closed = { uid, energyConsumed: 0, gemsSpent: 0, isClosed: true };
    const isToday = (report: StudyReport) => report.date === date;
    const today = guestReports.find(isToday) ?? { ...noStudy, id: crypto.randomUUID(), date };
    set(storedReports, [
      ...get(storedReports).filter((report) => report.uid !== guest),
      ...guestReports.filter((report) => !isToday(report)).map((report) => ({ ...report, ...closed })),
      { ...today, ...closed, guestXp },
    ]);
  },
);

const runningAttempt = atom<Promise<void> | undefined>(undefined);
/** Whether to send again after the running attempt, which may have started without a network. */
const isRepeatRequested = atom(false);

/** Sends all reports of the account. Ends when all are sent, or when the server cannot be reached. */
export const sendReports = atom(null, (get, set): Promise<void> => {
  const running = get(runningAttempt);
  if (running) {
    set(isRepeatRequested, true);
    return running;
  }

  const store = get(preferenceStoreProvider);
  async function sendAll() {
    await store.repaired;
    for (let [report] = get(unsentReports); report; [report] = get(unsentReports)) {
      const { id, date, studyCount, energyConsumed, studyXp, gemsSpent, checkedIn, claims, guestXp } = report;
      const others = () => get(storedReports).filter((each) => each.id !== id);
      // Based on the clock, or a lost number would restart at 1, and the server would ignore all reports.
      const number = report.number ?? Math.max(get(lastNumber) + 1, get(clockProvider).now());
      if (number !== report.number) set(lastNumber, number);
      set(storedReports, [{ ...report, number, isClosed: true }, ...others()]);
      const request = {
        date,
        study_count: studyCount,
        energy_consumed: energyConsumed,
        study_xp: studyXp,
        gems_spent: gemsSpent,
        checked_in: checkedIn,
        claims: claims.map((claim) => ({ ad_placement_id: claim.placement, request_id: claim.id })),
        guest_xp: guestXp,
        request_id: id,
        number,
      };
      // Stored before it is sent. Otherwise, a killed app would report the same study again with another id.
      await store.saved();
      try {
        await get(apiClientProvider).call(syncStudy, request, { isBackground: true });
      } catch (error) {
        // A report that the server finds invalid is dropped, or it would block all others forever.
        if (!(error instanceof ApiException && error.code === apiCodes.badRequest)) return;
        // An invalid signature becomes valid once the clock is right or the app is updated.
        if (isAboutSignature(error.message)) return;
        AppLogger.warning("[Energy/Sync] The server has refused a study report, which is dropped", error);
      }
      set(storedReports, others());
    }
  }
  async function sendRepeatedly() {
    do {
      set(isRepeatRequested, false);
      await sendAll();
    } while (get(isRepeatRequested));
  }
  const run = sendRepeatedly().finally(() => set(runningAttempt, undefined));
  set(runningAttempt, run);
  return run;
});
