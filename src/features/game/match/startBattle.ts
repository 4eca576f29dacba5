import { AppLogger } from "../../../core/AppLogger";
import { ApiException } from "../../../core/net/ApiException";
import { AuthNotifier } from "../../../core/net/AuthNotifier";
import { accountUid } from "../../../core/net/accountUid";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { economyCodes } from "../../../core/net/contract/economy";
import { apiCodes } from "../../../core/net/contract/endpoint";
import { gameCodes, prewarmQuiz, startBattle as startBattleEndpoint } from "../../../core/net/contract/game";
import type { GameMode } from "../../../core/net/contract/gameModes";
import { networkErrorMessage } from "../../../core/net/networkErrorMessage";
import type { Container } from "../../../core/state/createContainer";
import { AppToast } from "../../../core/ui/AppToast";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { economyDay } from "../../economy/economyDay";
import { showGemShortageDialog } from "../../economy/GemShortageDialog";
import { applyServerFigures, syncFromServer } from "../../economy/syncFromServer";
import { texts } from "../texts";
import { battleDeckSelectionProvider } from "./battleDeckSelection";
import { checkModeAvailable } from "./checkModeAvailable";
import type { GameSetup } from "./GameSessionState";
import { gameModeConfigProvider, gamePriceProvider, matchDefaultsOf } from "./gameModeConfigs";

/** A paid match, for the account that has paid. There may be fewer rounds than usual: some decks are short. */
type Battle = Pick<GameSetup, "uid" | "nickname" | "ticket" | "targetRounds">;

/** Error codes after which the learner has to choose another deck. */
const deckRefusals: readonly number[] = [apiCodes.notFound, gameCodes.noQuestions];

/** Pays for a match. If that is not possible, the learner is told, and it returns `undefined`. */
export async function startBattle(
  container: Container,
  { mode, deckId }: { mode: GameMode; deckId: number },
): Promise<Battle | undefined> {
  const { get, set } = container;
  if (!(await checkModeAvailable(container, mode))) return undefined;
  const { rounds } = matchDefaultsOf(get(gameModeConfigProvider(mode)));
  const client = get(apiClientProvider);
  try {
    const battle = await client.call(startBattleEndpoint, {
      deck_id: deckId,
      mode,
      target_rounds: rounds,
      date: economyDay(get),
      request_id: crypto.randomUUID(),
    });
    set(applyServerFigures, battle);
    if (!battle.battleTicket) throw new Error("The server has sent no ticket");
    client.call(prewarmQuiz, { deck_id: deckId }, { isBackground: true }).catch(() => {});
    return {
      uid: get(accountUid),
      nickname: get(AuthNotifier).user?.username ?? "",
      ticket: battle.battleTicket,
      targetRounds: battle.totalRounds ?? rounds,
    };
  } catch (error) {
    if (error instanceof ApiException && error.code === economyCodes.tooFewGems) {
      await set(syncFromServer);
      const neededGems = get(gamePriceProvider(mode));
      const isRefilled = await showGemShortageDialog(get(navigatorProvider), { neededGems });
      return isRefilled ? startBattle(container, { mode, deckId }) : undefined;
    }
    AppLogger.warning(`[Game] 对战开局扣费开票失败: deckId=${deckId}, mode=${mode}`, error);
    AppToast.error(networkErrorMessage(error, texts.notStarted));
    // Makes the next start ask for another deck.
    if (error instanceof ApiException && deckRefusals.includes(error.code))
      set(battleDeckSelectionProvider, undefined);
    return undefined;
  }
}
