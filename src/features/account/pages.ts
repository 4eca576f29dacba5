import { pageKey } from "../../core/ui/navigator/Navigator";

/** A new account. The login after the registration may have failed. */
export interface NewAccount {
  readonly username: string;
  readonly isLoggedIn: boolean;
}

export const registerPage = pageKey<undefined, NewAccount>("register");
