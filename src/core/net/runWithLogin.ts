import type { Container } from "../state/createContainer";
import { navigatorProvider } from "../ui/navigator/navigatorProvider";
import { isLoggedInProvider } from "./AuthNotifier";
import { apiClientProvider } from "./apiClientProvider";
import { accountPage } from "./loginPage";

/** Runs an action that needs an account. Guests sign in first. Returns `undefined` if they decline. */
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
