import { StartupTrace } from "../StartupTrace";
import type { Container } from "../state/createContainer";
import { effectiveLocaleProvider } from "../state/effectiveLocaleProvider";
import type { Text } from "../text/Text";
import { AppToast } from "../ui/AppToast";
import { navigatorProvider } from "../ui/navigator/navigatorProvider";
import type { RequestOptions } from "./ApiClient";
import { AuthNotifier, clearLogin, restoreLogin } from "./AuthNotifier";
import { apiClientProvider, authRepositoryProvider } from "./apiClientProvider";
import { accountPage, loginPage } from "./loginPage";

const expired: Text = { zh: "登录已过期，请重新登录", en: "Your login has expired. Please log in again." };

/** Called when the server no longer accepts the login. */
function handleLoginExpired(container: Container, { isBackground }: Pick<RequestOptions, "isBackground">) {
  container.set(clearLogin);
  const navigator = container.get(navigatorProvider);
  const loginPages = [loginPage.name, accountPage.name];
  const isShown = navigator
    .getLayers()
    .some(({ page, isOpen }) => isOpen && loginPages.includes(page?.name ?? ""));
  if (isShown) return;
  // The learner is busy with something else, so a message is enough.
  if (isBackground) AppToast.warning(expired);
  else navigator.push(loginPage);
}

const repeatAfterMs = 3000;

/** Shows each message once in a while, since parallel requests fail with the same one. */
export function forbiddenMessages(now: () => number, show: (message: Text | string) => void) {
  let last: { message: string; at: number } | undefined;
  return function showForbiddenMessage(message: Text | string) {
    const text = typeof message === "string" ? message : message.zh;
    const at = now();
    if (last?.message === text && at - last.at < repeatAfterMs) return;
    last = { message: text, at };
    show(message);
  };
}

/** Connects the client to the app, and restores the stored login. Requests wait for that, screens do not. */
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

/** Sends a request that needs a login, to notice early if it has expired. */
function refreshUserInfo(container: Container) {
  setTimeout(() =>
    container
      .get(authRepositoryProvider)
      .fetchUserInfo()
      .catch(() => {}),
  );
}
