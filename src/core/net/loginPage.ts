import { pageKey } from "../ui/navigator/Navigator";

/** Opened when the learner wants to sign in. Returns true after a login. */
export const loginPage = pageKey<undefined, boolean>("login");

/** Opened when an action needs an account. The same, but learners who never had an account register first. */
export const accountPage = pageKey<undefined, boolean>("account");
