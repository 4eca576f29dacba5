import { account } from "./account/account";
import { economy } from "./economy/economy";
import type { Subject } from "./frame/Subject";

export const subjects: readonly Subject[] = [account, economy];
