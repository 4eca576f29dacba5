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

/** A reward that was granted here, by the name that the server may know already. */
interface GrantedClaim {
  readonly placement: RewardPlacement;
  readonly id: string;
}

/** What was studied on a day and the server does not know yet. */
export interface StudyReport extends Studied {
  /** The server counts a report once, however often it arrives. */
  readonly id: string;
  /** The account that studied; 0 for a guest. */
  readonly uid: number;
  readonly date: Day;
  /** All the experience that a guest had when they signed in. */
  readonly guestXp?: number;
  /** It may have been sent, so nothing is added to it any more. */
  readonly isClosed: boolean;
  /** Since it was first sent. The server takes none after a later one. */
  readonly number?: number;
}

const key = "energy_unsent_study";

/** On the device until the server has them: a learner may study for days without a network. */
const waiting = storedSetting<readonly StudyReport[]>({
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
  return get(waiting).filter(({ uid }) => uid !== guest && uid === account);
});

const nothing: Studied = {
  studyCount: 0,
  energyConsumed: 0,
  studyXp: 0,
  gemsSpent: 0,
  checkedIn: false,
  claims: [],
};

/**
 * Notes what was studied, earned and spent, and tells the server when it can. Nobody waits for that. What guests have done
 * waits for their account.
 */
export const reportStudy = atom(
  null,
  (get, set, { date, ...studied }: Partial<Studied> & { date: Day }): void => {
    const uid = get(accountUid);
    const open = get(waiting).find(
      (report) => report.uid === uid && report.date === date && !report.isClosed,
    );
    const before = open ?? { ...nothing, id: crypto.randomUUID(), uid, date, isClosed: false };
    const more = { ...nothing, ...studied };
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
    const others = get(waiting).filter((each) => each !== open && (each.uid !== guest || each.date > oldest));
    set(waiting, [...others, report]);
    void set(sendReports);
  },
);

/**
 * What a guest has studied and earned belongs to whoever signs in, and to nobody after them. What it took came out of the
 * guest's own energy and gems. Their days count where the account was there already; a new one begins with `guestXp`.
 */
export const takeOverReports = atom(
  null,
  (get, set, { date, guestXp }: { date: Day; guestXp: number }): void => {
    const uid = get(accountUid);
    const ofGuest = get(waiting).filter((report) => report.uid === guest);
    if (ofGuest.length === 0 && guestXp === 0) return;
    // Closed: what the account earns from now on comes on top.
    const closed = { uid, energyConsumed: 0, gemsSpent: 0, isClosed: true };
    const isToday = (report: StudyReport) => report.date === date;
    const today = ofGuest.find(isToday) ?? { ...nothing, id: crypto.randomUUID(), date };
    set(waiting, [
      ...get(waiting).filter((report) => report.uid !== guest),
      ...ofGuest.filter((report) => !isToday(report)).map((report) => ({ ...report, ...closed })),
      { ...today, ...closed, guestXp },
    ]);
  },
);

const sending = atom<Promise<void> | undefined>(undefined);
/** The network may be back since the present attempt began. */
const isAskedAgain = atom(false);

/** Ends when everything is sent, or when the server cannot be reached. */
export const sendReports = atom(null, (get, set): Promise<void> => {
  const running = get(sending);
  if (running) {
    set(isAskedAgain, true);
    return running;
  }

  const store = get(preferenceStoreProvider);
  async function sendAll() {
    await store.mended;
    for (let [report] = get(unsentReports); report; [report] = get(unsentReports)) {
      const { id, date, studyCount, energyConsumed, studyXp, gemsSpent, checkedIn, claims, guestXp } = report;
      const others = () => get(waiting).filter((each) => each.id !== id);
      // By the clock: were the last one ever lost, a count from 1 would be behind what the server knows for months.
      const number = report.number ?? Math.max(get(lastNumber) + 1, get(clockProvider).now());
      if (number !== report.number) set(lastNumber, number);
      set(waiting, [{ ...report, number, isClosed: true }, ...others()]);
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
      // Were the server the only one to know of it, a killed app would report the same study again under another name.
      await store.saved();
      try {
        await get(apiClientProvider).call(syncStudy, request, { isBackground: true });
      } catch (error) {
        // A report that the server cannot read would hold up all others for ever.
        if (!(error instanceof ApiException && error.code === apiCodes.badRequest)) return;
        // With the clock set right, or the app brought up to date, it can.
        if (isAboutSignature(error.message)) return;
        AppLogger.warning("[Energy/Sync] The server refuses a report", error);
      }
      set(waiting, others());
    }
  }
  async function sendWhileAsked() {
    do {
      set(isAskedAgain, false);
      await sendAll();
    } while (get(isAskedAgain));
  }
  const run = sendWhileAsked().finally(() => set(sending, undefined));
  set(sending, run);
  return run;
});
