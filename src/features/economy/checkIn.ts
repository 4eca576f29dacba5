import { checkInReward } from "../../core/net/contract/rewards";
import { atom } from "../../core/state/atom";
import { recordCheckIn } from "./DailyStudyTracker";
import { economyDay } from "./economyDay";
import { grantReward } from "./grantReward";
import { reportStudy } from "./studyReports";

/** Grants the reward for a day of studying, once. Returns false if it was granted before. */
export const checkIn = atom(null, (get, set): boolean => {
  if (!set(recordCheckIn)) return false;
  set(grantReward, { ...checkInReward, reason: "daily_checkin_completion" });
  set(reportStudy, { date: economyDay(get), checkedIn: true });
  return true;
});
