import { atom } from "../../../core/state/atom";
import type { Container } from "../../../core/state/createContainer";
import { AppToast } from "../../../core/ui/AppToast";
import { playGame } from "../battle/currentGame";
import { battleDeckSelectionProvider } from "../match/battleDeckSelection";
import { checkModeAvailable } from "../match/checkModeAvailable";
import { gameModeConfigProvider, matchDefaultsOf } from "../match/gameModeConfigs";
import { startBattle } from "../match/startBattle";
import { gameSoundsProvider } from "../sound/gameSounds";
import { texts } from "../texts";
import { matchSettings, selectedGameModeProvider } from "./matchSettings";
import { showBattleDeckPicker } from "./showBattleDeckPicker";

/** While true, further taps are ignored. */
export const isStartingGame = atom(false);

/** Starts a match with the lobby's settings. `aiMode` overrides the setting of the same name. */
export async function startFromLobby(
  container: Container,
  { aiMode }: { aiMode?: boolean } = {},
): Promise<void> {
  const { get, set } = container;
  if (get(isStartingGame)) return;
  set(isStartingGame, true);
  try {
    get(gameSoundsProvider).playSfx("uiClick");
    const mode = get(selectedGameModeProvider);
    if (!(await checkModeAvailable(container, mode))) return;
    const deck = get(battleDeckSelectionProvider) ?? (await showBattleDeckPicker(container));
    if (!deck) {
      AppToast.warning(texts.deckNeeded);
      return;
    }
    const battle = await startBattle(container, { mode, deckId: deck.id });
    if (!battle) return;
    const { questionSeconds, betSeconds } = matchDefaultsOf(get(gameModeConfigProvider(mode)));
    const settings = get(matchSettings);
    void playGame(container, {
      ...settings,
      ...battle,
      aiMode: aiMode ?? settings.aiMode,
      mode,
      deckId: deck.id,
      deckName: deck.title,
      questionSeconds,
      betSeconds,
    });
  } finally {
    set(isStartingGame, false);
  }
}
