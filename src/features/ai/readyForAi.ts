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
 * Whether a request to the AI can start now. If the server has no AI, the learner is told so. If they are not
 * signed in, a dialog with the text `question` offers a login.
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
