import { account } from "./account/account";
import type { Subject } from "./frame/Subject";

export const subjects: readonly Subject[] = [account];
