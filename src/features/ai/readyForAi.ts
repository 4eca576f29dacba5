import { isLoggedInProvider } from "../../core/net/AuthNotifier";
import { apiClientProvider } from "../../core/net/apiClientProvider";
import { hasAiProvider } from "../../core/net/hasAiProvider";
import { accountPage } from "../../core/net/loginPage";
import { atom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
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
  return wantsLogin && (await navigator.push(accountPage)) === true;
});
