import { pageKey } from "../ui/navigator/Navigator";

/** Gives back true after a login. Whatever needs one opens it. */
export const loginPage = pageKey<undefined, boolean>("login");
