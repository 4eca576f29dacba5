import { atom } from "../state/atom";
import { AuthNotifier } from "./AuthNotifier";
import { accessTokenUid } from "./accessToken";

/** The id of the signed-in account, or 0. */
export const accountUid = atom((get) => accessTokenUid(get(AuthNotifier).user?.accessToken));
