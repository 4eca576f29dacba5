import { pageKey } from "../ui/navigator/Navigator";

/** Gives back true after a login. For whoever asks for it. */
export const loginPage = pageKey<undefined, boolean>("login");

/** The same for what needs an account: somebody who never had one makes it first. */
export const accountPage = pageKey<undefined, boolean>("account");
