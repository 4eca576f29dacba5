import { checkInReward } from "../../core/net/contract/economy";
import { atom } from "../../core/state/atom";
import { storedSetting } from "../../core/state/storedSetting";
import { appClockProvider } from "./AppClock";
import { grantReward } from "./EnergyProfileNotifier";
import { reportStudy } from "./studyReports";

const key = "energy_check_in_date";
const lastCheckIn = storedSetting<string>({
  read: (store) => store.getString(key) ?? "",
  write: (store, day) => store.set(key, day),
});

/** The reward for a day on which something was studied, once. */
export const checkIn = atom(null, (get, set) => {
  const today = get(appClockProvider).today();
  if (get(lastCheckIn) === today) return;
  set(lastCheckIn, today);
  set(grantReward, { ...checkInReward, reason: "daily_checkin_completion" });
  set(reportStudy, { date: today, checkedIn: true });
});
