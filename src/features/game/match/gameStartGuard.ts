import { AppLogger } from "../../../core/AppLogger";
import { ApiException } from "../../../core/net/ApiException";
import { isLoggedInProvider } from "../../../core/net/AuthNotifier";
import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { apiCodes } from "../../../core/net/contract/endpoint";
import {
  type GameMode,
  gameCodes,
  prewarmQuiz,
  startBattle as startBattleEndpoint,
} from "../../../core/net/contract/game";
import { accountPage } from "../../../core/net/loginPage";
import { networkErrorMessage } from "../../../core/net/networkErrorMessage";
import type { Container } from "../../../core/state/createContainer";
import { sameInBoth } from "../../../core/text/Text";
import { AppToast } from "../../../core/ui/AppToast";
import { navigatorProvider } from "../../../core/ui/navigator/navigatorProvider";
import { appClockProvider } from "../../economy/AppClock";
import { presentProfile, syncFromServer, takeOverFigures } from "../../economy/EnergyProfileNotifier";
import { showGemShortageDialog } from "../../economy/GemShortageDialog";
import { texts } from "../texts";
import { battleDeckSelectionProvider } from "./battleDeckSelection";
import { gameModeConfigProvider, gameModeConfigsProvider, playOf } from "./gameModeConfigs";
import { showGameLoginDialog } from "./showGameLoginDialog";

/**
 * Whether the learner may play this mode now. Where not, they have been told why, and offered what would help. What it
 * costs the server says, so nobody pays before that is known.
 */
export async function checkModeAvailable(container: Container, mode: GameMode): Promise<boolean> {
  const { get, set } = container;
  if (!get(gameModeConfigsProvider).data) await set(gameModeConfigsProvider);
  const { data, error } = get(gameModeConfigsProvider);
  if (!data) {
    AppToast.warning(networkErrorMessage(error, texts.notStarted));
    return false;
  }
  const config = get(gameModeConfigProvider(mode));
  if (config.status !== 1) {
    AppToast.warning(config.remark.trim() ? sameInBoth(config.remark.trim()) : texts.modeClosed);
    return false;
  }
  const navigator = get(navigatorProvider);
  await get(apiClientProvider).tokensLoaded;
  if (!get(isLoggedInProvider)) {
    if (!(await showGameLoginDialog(navigator))) return false;
    if (!(await navigator.push(accountPage)) || !get(isLoggedInProvider)) return false;
    // The gems are those of the account now.
    await set(syncFromServer);
  }
  const { gems } = playOf(config);
  // One video may not bring enough.
  while (set(presentProfile).totalGems < gems)
    if (!(await showGemShortageDialog(navigator, { neededGems: gems }))) return false;
  return true;
}

interface Battle {
  /** Stands for the gems that were paid. */
  readonly ticket: string;
  /** Fewer than usual where the deck has too few questions. */
  readonly rounds: number;
}

/** Answers after which only another deck helps. */
const deckRefusals: readonly number[] = [apiCodes.notFound, gameCodes.noQuestions];

/** Pays for a game. Nothing where that was not possible, which the learner knows by then. */
export async function startBattle(
  container: Container,
  { mode, deckId }: { mode: GameMode; deckId: number },
): Promise<Battle | undefined> {
  const { get, set } = container;
  if (!(await checkModeAvailable(container, mode))) return undefined;
  const { rounds } = playOf(get(gameModeConfigProvider(mode)));
  const client = get(apiClientProvider);
  try {
    const paid = await client.call(startBattleEndpoint, {
      deck_id: deckId,
      mode,
      target_rounds: rounds,
      date: get(appClockProvider).today(),
      request_id: crypto.randomUUID(),
    });
    set(takeOverFigures, paid);
    if (!paid.battleTicket) throw new Error("The server has sent no ticket");
    client.call(prewarmQuiz, { deck_id: deckId }, { isBackground: true }).catch(() => {});
    return { ticket: paid.battleTicket, rounds: paid.totalRounds ?? rounds };
  } catch (error) {
    AppLogger.warning(`[Game/Guard] 对战开局扣费开票失败: deckId=${deckId}, mode=${mode}`, error);
    AppToast.error(networkErrorMessage(error, texts.notStarted));
    // The next start asks for one.
    if (error instanceof ApiException && deckRefusals.includes(error.code))
      set(battleDeckSelectionProvider, undefined);
    return undefined;
  }
}
