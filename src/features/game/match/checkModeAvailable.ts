import { isLoggedInProvider } from "../../../core/net/AuthNotifier";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import type { GameMode } from "../../../core/net/contract/gameModes";
import { accountPage } from "../../../core/net/loginPage";
import { networkErrorMessage } from "../../../core/net/networkErrorMessage";
import type { Container } from "../../../core/state/createContainer";
import { sameInBoth } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { syncFromServer } from "../../economy/syncFromServer";
import { texts } from "../texts";
import { gameModeConfigProvider, gameModeConfigsProvider } from "./gameModeConfigs";
import { showGameLoginDialog } from "./showGameLoginDialog";

/**
 * Whether the learner can play this mode now. If not, the learner is told why, and can log in.
 * Needs the prices from the server, so that nobody pays an unknown price.
 */
export async function checkModeAvailable(container: Container, mode: GameMode): Promise<boolean> {
  const { get, set } = container;
  if (!get(gameModeConfigsProvider).data) await set(gameModeConfigsProvider);
  const { data, error } = get(gameModeConfigsProvider);
  if (!data) {
    AppToast.warning(networkErrorMessage(error, texts.notStarted));
    return false;
  }
  const config = get(gameModeConfigProvider(mode));
  if (config.status !== 1) {
    AppToast.warning(config.remark.trim() ? sameInBoth(config.remark.trim()) : texts.modeClosed);
    return false;
  }
  const navigator = get(navigatorProvider);
  await get(apiClientProvider).tokensLoaded;
  if (!get(isLoggedInProvider)) {
    if (!(await showGameLoginDialog(navigator))) return false;
    if (!(await navigator.push(accountPage)) || !get(isLoggedInProvider)) return false;
    // Loads the gems of the account.
    await set(syncFromServer);
  }
  return true;
}
