import { isLoggedInProvider } from "../../../core/net/AuthNotifier";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { fetchGameStats } from "../../../core/net/contract/game";
import { loadedForAccount } from "../../../core/net/loadedForAccount";
import { economyDay } from "../../economy/economyDay";

/** The statistics of the learner's matches. `undefined` without an account. */
export const gameStatsProvider = loadedForAccount(async (get) => {
  if (!get(isLoggedInProvider)) return undefined;
  const date = economyDay(get);
  return get(apiClientProvider).call(fetchGameStats, { date }, { isBackground: true });
});
