import type { AiDifficulty } from "../../../core/net/contract/game";
import { type GameMode, gameModes } from "../../../core/net/contract/gameModes";
import { atom } from "../../../core/state/atom";
import { gameModeConfigProvider, gameModeConfigsProvider } from "../match/gameModeConfigs";

interface MatchSettings {
  readonly aiMode: boolean;
  readonly aiDifficulty: AiDifficulty;
  /** Whether answers count as reviews of the learner's cards. */
  readonly syncFsrs: boolean;
}

/** Settings for the next matches. They are not stored, and reset when the app is closed. */
export const matchSettings = atom<MatchSettings>({ aiMode: false, aiDifficulty: "medium", syncFsrs: false });

/** The modes that can be played now, in the order of the lobby. */
export const visibleGameModes = atom((get) => {
  get(gameModeConfigsProvider);
  return gameModes.filter((mode) => get(gameModeConfigProvider(mode)).status === 1);
});

const chosenMode = atom<GameMode | undefined>(undefined);

/** The mode that the learner has chosen, or the first open one if there is none or it was closed. */
export const selectedGameModeProvider = atom(
  (get): GameMode => {
    const openModes = get(visibleGameModes);
    const chosen = get(chosenMode);
    return chosen && openModes.includes(chosen) ? chosen : (openModes[0] ?? gameModes[0]);
  },
  (_get, set, mode: GameMode) => set(chosenMode, mode),
);
