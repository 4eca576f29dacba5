import type { Container } from "../state/createContainer";
import type { PageKey } from "../ui/navigator/Navigator";
import { navigatorProvider } from "../ui/navigator/navigatorProvider";
import { isLoggedInProvider } from "./AuthNotifier";
import { apiClientProvider } from "./apiClientProvider";
import { loginPage } from "./loginPage";

/** Runs the action at once for somebody who is signed in, and for others after a login. Nothing if they decline. */
export async function runWithLogin<Result>(
  container: Container,
  action: () => Promise<Result>,
): Promise<Result | undefined> {
  await container.get(apiClientProvider).tokensLoaded;
  if (!container.get(isLoggedInProvider)) {
    const hasLoggedIn = await container.get(navigatorProvider).push(loginPage);
    if (!hasLoggedIn) return undefined;
  }
  return action();
}

export function pushPageWithLogin<Params, Result>(
  container: Container,
  page: PageKey<Params, Result>,
  ...params: Params extends undefined ? [] : [params: Params]
): Promise<Result | undefined> {
  return runWithLogin(container, () => container.get(navigatorProvider).push(page, ...params));
}
