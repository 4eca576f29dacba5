import { checkInReward } from "../../core/net/contract/rewards";
import { atom } from "../../core/state/atom";
import { recordCheckIn } from "./DailyStudyTracker";
import { economyDay } from "./economyDay";
import { grantReward } from "./grantReward";
import { reportStudy } from "./studyReports";

/** The reward for a day on which something was studied, once. False where it was given before. */
export const checkIn = atom(null, (get, set): boolean => {
  if (!set(recordCheckIn)) return false;
  set(grantReward, { ...checkInReward, reason: "daily_checkin_completion" });
  set(reportStudy, { date: economyDay(get), checkedIn: true });
  return true;
});
