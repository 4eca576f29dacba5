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

/** What a learner reads about a request that failed; what only we could understand is not for them. */
export function cleanAiErrorMessage(error: unknown): Text {
  return error instanceof ApiException || error instanceof Refusal ? error.text : texts.failed;
}

/** Opens the dialog of the energy or the gems that are missing. True when there are new gems: what was refused can go on. */
const replenish = atom(null, async (get, set, error: unknown, price: number): Promise<boolean> => {
  const navigator = get(navigatorProvider);
  const code = error instanceof ApiException ? error.code : undefined;
  if (code === aiCodes.noEnergy) void showAiEnergyDialog(navigator, cleanAiErrorMessage(error));
  if (code !== economyCodes.tooFewGems) return false;
  // The server knows of gems that were spent on another phone.
  void set(syncFromServer);
  return showGemShortageDialog(navigator, { neededGems: price });
});

/** The same text, and the dialog for what is missing. `price` is what was asked for costs; `again` asks for it again. */
export const explainAiFailure = atom(
  null,
  (_get, set, error: unknown, { price, again }: { price: number; again: () => void }): Text => {
    void set(replenish, error, price).then((canGoOn) => canGoOn && again());
    return cleanAiErrorMessage(error);
  },
);

/** For whoever has no place for the text: a toast says it, unless a dialog does. True when it can be asked for again. */
export const tellAiFailure = atom(null, (_get, set, error: unknown, price: number): Promise<boolean> => {
  const code = error instanceof ApiException ? error.code : undefined;
  if (code !== aiCodes.noEnergy && code !== economyCodes.tooFewGems)
    AppToast.error(cleanAiErrorMessage(error));
  return set(replenish, error, price);
});
