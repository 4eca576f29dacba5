import { account } from "./account/account";
import { economy } from "./economy/economy";
import type { Subject } from "./frame/Subject";
import { market } from "./market/market";
import { speech } from "./speech/speech";
import { notifications } from "./support/notifications";
import { support } from "./support/support";
import { uploads } from "./uploads/uploads";

export const subjects: readonly Subject[] = [
  account,
  economy,
  market,
  uploads,
  support,
  notifications,
  speech,
];
