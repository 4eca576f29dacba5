import type { Container } from "../state/createContainer";
import { navigatorProvider } from "../ui/navigator/navigatorProvider";
import { isLoggedInProvider } from "./AuthNotifier";
import { apiClientProvider } from "./apiClientProvider";
import { accountPage } from "./loginPage";

/** Runs the action at once for somebody who is signed in, and for others after a login. Nothing if they decline. */
export async function runWithLogin<Result>(
  { get }: Pick<Container, "get">,
  action: () => Promise<Result>,
): Promise<Result | undefined> {
  await get(apiClientProvider).tokensLoaded;
  if (!get(isLoggedInProvider)) {
    const hasLoggedIn = await get(navigatorProvider).push(accountPage);
    if (!hasLoggedIn) return undefined;
  }
  return action();
}
