import { pageKey } from "../../core/ui/navigator/Navigator";

/** The account that was made, or nothing. Signing in to it may still have failed. */
export const registerPage = pageKey<undefined, { username: string; isLoggedIn: boolean }>("register");
