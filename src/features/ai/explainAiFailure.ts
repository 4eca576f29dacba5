import { Refusal } from "../../core/db/engine/DatabaseError";
import { ApiException } from "../../core/net/ApiException";
import { aiCodes } from "../../core/net/contract/ai";
import { economyCodes } from "../../core/net/contract/economy";
import { atom } from "../../core/state/atom";
import type { Text } from "../../core/text/Text";
import { AppToast } from "../../core/ui/AppToast";
import { navigatorProvider } from "../../core/ui/navigator/navigatorProvider";
import { showGemShortageDialog } from "../economy/GemShortageDialog";
import { syncFromServer } from "../economy/syncFromServer";
import { showAiEnergyDialog } from "./AiEnergyDialog";
import { texts } from "./texts";

/** Returns the error text for the learner. Technical errors get a general one. */
export function cleanAiErrorMessage(error: unknown): Text {
  return error instanceof ApiException || error instanceof Refusal ? error.text : texts.failed;
}

/** Opens a dialog if energy or gems are missing. Returns true if there are new gems, for a retry. */
const replenish = atom(null, async (get, set, error: unknown, price: number): Promise<boolean> => {
  const navigator = get(navigatorProvider);
  const code = error instanceof ApiException ? error.code : undefined;
  if (code === aiCodes.noEnergy) void showAiEnergyDialog(navigator, cleanAiErrorMessage(error));
  if (code !== economyCodes.tooFewGems) return false;
  // Updates the balance: gems may have been spent on another phone.
  void set(syncFromServer);
  return showGemShortageDialog(navigator, { neededGems: price });
});

/**
 * Returns the error text, and opens a dialog if energy or gems are missing. `price` is the request's. `again`
 * retries it once there are enough gems.
 */
export const explainAiFailure = atom(
  null,
  (_get, set, error: unknown, { price, retry }: { price: number; retry: () => void }): Text => {
    void set(replenish, error, price).then((canContinue) => canContinue && retry());
    return cleanAiErrorMessage(error);
  },
);

/** Shows an error as a toast, or as a dialog if energy or gems are missing. Returns whether to retry. */
export const showAiFailure = atom(null, (_get, set, error: unknown, price: number): Promise<boolean> => {
  const code = error instanceof ApiException ? error.code : undefined;
  if (code !== aiCodes.noEnergy && code !== economyCodes.tooFewGems)
    AppToast.error(cleanAiErrorMessage(error));
  return set(replenish, error, price);
});
