import { ApiException } from "../../core/net/ApiException";
import { isLoggedInProvider } from "../../core/net/AuthNotifier";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { aiCodes } from "../../core/net/contract/ai";
import { economyCodes } from "../../core/net/contract/economy";
import { hasAiProvider } from "../../core/net/hasAiProvider";
import { loginPage } from "../../core/net/loginPage";
import { atom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { syncFromServer } from "../economy/EnergyProfileNotifier";
import { showGemShortageDialog } from "../economy/GemShortageDialog";
import { showAiEnergyDialog } from "./AiEnergyDialog";
import { texts } from "./texts";

/**
 * For whoever has just tapped something that asks the AI: true when a request can go out. Says so where the server has
 * no AI, and asks for a login where there is none; `question` is what the dialog says then.
 */
export const readyForAi = atom(null, async (get, set, question: Text): Promise<boolean> => {
  if (get(hasAiProvider) === undefined) set(hasAiProvider);
  if (get(hasAiProvider) === false) {
    AppToast.info(texts.noAi);
    return false;
  }
  await get(apiClientProvider).tokensLoaded;
  if (get(isLoggedInProvider)) return true;
  const navigator = get(navigatorProvider);
  const wantsLogin = await navigator.confirm({
    title: texts.loginRequired,
    body: question,
    confirm: texts.goToLogin,
  });
  return wantsLogin && (await navigator.push(loginPage)) === true;
});

/** What a learner reads about a request that failed; what only we could understand is not for them. */
export function cleanAiErrorMessage(error: unknown): Text {
  return error instanceof ApiException ? error.text : texts.failed;
}

/** The same, and where energy or gems are missing, their dialog opens. `price` is what was asked for costs. */
export const explainAiFailure = atom(null, (get, set, error: unknown, { price }: { price: number }): Text => {
  const text = cleanAiErrorMessage(error);
  const code = error instanceof ApiException ? error.code : undefined;
  if (code === aiCodes.noEnergy) void showAiEnergyDialog(get(navigatorProvider), text);
  if (code === economyCodes.tooFewGems) {
    // The server knows of gems that were spent on another phone.
    void set(syncFromServer);
    void showGemShortageDialog(get(navigatorProvider), { neededGems: price });
  }
  return text;
});

/** For whoever has no place for the text: a toast says it, unless a dialog does. */
export const tellAiFailure = atom(null, (_get, set, error: unknown, { price }: { price: number }) => {
  const text = set(explainAiFailure, error, { price });
  const code = error instanceof ApiException ? error.code : undefined;
  if (code !== aiCodes.noEnergy && code !== economyCodes.tooFewGems) AppToast.error(text);
});
