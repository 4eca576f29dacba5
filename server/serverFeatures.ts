import { account } from "./account/account";
import { ai } from "./ai/ai";
import type { ServerFeature } from "./core/ServerFeature";
import { dictation } from "./dictation/dictation";
import { documents } from "./documents/documents";
import { economy } from "./economy/economy";
import { game } from "./game/game";
import { market } from "./market/market";
import { reminders } from "./reminders/reminders";
import { status } from "./status/status";
import { notifications } from "./support/notifications";
import { support } from "./support/support";
import { uploads } from "./uploads/uploads";
import { version } from "./version/version";
import { voices } from "./voices/voices";

export const serverFeatures: readonly ServerFeature[] = [
  account,
  economy,
  market,
  uploads,
  support,
  notifications,
  version,
  voices,
  reminders,
  dictation,
  status,
  ai,
  game,
  documents,
];
