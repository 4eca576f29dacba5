import { StartupTrace } from "../StartupTrace";
import type { Container } from "../state/createContainer";
import { effectiveLocaleProvider } from "../state/effectiveLocaleProvider";
import type { Text } from "../text/Text";
import { AppToast } from "../ui/AppToast";
import { navigatorProvider } from "../ui/navigator/navigatorProvider";
import type { RequestOptions } from "./ApiClient";
import { AuthNotifier, forgetLogin, restoreLogin } from "./AuthNotifier";
import { apiClientProvider, authRepositoryProvider } from "./apiClientProvider";
import { accountPage, loginPage } from "./loginPage";

const expired: Text = { zh: "登录已过期，请重新登录", en: "Your login has expired. Please log in again." };

/** Called when the server no longer knows the login. */
function handleLoginExpired(container: Container, { isBackground }: Pick<RequestOptions, "isBackground">) {
  container.set(forgetLogin);
  const navigator = container.get(navigatorProvider);
  const ways = [loginPage.name, accountPage.name];
  const isShown = navigator.getLayers().some(({ page, isOpen }) => isOpen && ways.includes(page?.name ?? ""));
  if (isShown) return;
  // Whoever is in the middle of something else reads it, and signs in when it suits.
  if (isBackground) AppToast.warning(expired);
  else navigator.push(loginPage);
}

const samePauseMs = 3000;

/** One request seldom comes alone, and each would say the same. */
export function forbiddenMessages(now: () => number, show: (message: Text | string) => void) {
  let last: { message: string; at: number } | undefined;
  return function showForbiddenMessage(message: Text | string) {
    const text = typeof message === "string" ? message : message.zh;
    const at = now();
    if (last?.message === text && at - last.at < samePauseMs) return;
    last = { message: text, at };
    show(message);
  };
}

/** Joins the client to the app around it, and reads the stored login. Requests wait for that; the screens do not. */
export function connectAccount(container: Container) {
  const client = container.get(apiClientProvider);
  client.locale = () => container.get(effectiveLocaleProvider);
  client.onSessionExpired = (request) => handleLoginExpired(container, request);
  client.onForbidden = forbiddenMessages(() => performance.now(), AppToast.error);
  client.tokensLoaded = container.set(restoreLogin).then((user) => {
    StartupTrace.mark("bootstrap.tokenRestored", user ? "已登录" : "未登录");
    if (user && container.get(AuthNotifier).user) refreshUserInfo(container);
  });
}

/** Finds out early whether the login still holds. */
function refreshUserInfo(container: Container) {
  setTimeout(() =>
    container
      .get(authRepositoryProvider)
      .fetchUserInfo()
      .catch(() => {}),
  );
}
