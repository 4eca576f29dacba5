import type { Container } from "../state/createContainer";
import { navigatorProvider } from "../ui/navigator/navigatorProvider";
import { isLoggedInProvider } from "./AuthNotifier";
import { apiClientProvider } from "./apiClientProvider";
import { accountPage } from "./loginPage";

/** Runs the action at once for somebody who is signed in, and for others after a login. Nothing if they decline. */
export async function runWithLogin<Result>(
  container: Container,
  action: () => Promise<Result>,
): Promise<Result | undefined> {
  await container.get(apiClientProvider).tokensLoaded;
  if (!container.get(isLoggedInProvider)) {
    const hasLoggedIn = await container.get(navigatorProvider).push(accountPage);
    if (!hasLoggedIn) return undefined;
  }
  return action();
}
