import { atom } from "../state/atom";
import { AuthNotifier } from "./AuthNotifier";
import { accessTokenUid } from "./accessToken";

/** The account that is signed in, by its number; 0 for nobody. */
export const accountUid = atom((get) => accessTokenUid(get(AuthNotifier).user?.accessToken));
