import { pageKey } from "../../core/ui/navigator/Navigator";

/** Signing in to it may have failed. */
export interface MadeAccount {
  readonly username: string;
  readonly isLoggedIn: boolean;
}

export const registerPage = pageKey<undefined, MadeAccount>("register");
