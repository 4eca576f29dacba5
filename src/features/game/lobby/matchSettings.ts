import type { AiDifficulty, GameMode } from "../../../core/net/contract/game";
import { atom } from "../../../core/state/atom";
import { gameModeInfos } from "../gameModeInfos";
import { gameModeConfigProvider, gameModeConfigsProvider } from "../match/gameModeConfigs";

interface MatchSettings {
  readonly aiMode: boolean;
  readonly aiDifficulty: AiDifficulty;
  /** Answers count for the schedule of the learner's cards. */
  readonly syncFsrs: boolean;
}

/** How the next games are played, until the app is closed. */
export const matchSettings = atom<MatchSettings>({ aiMode: false, aiDifficulty: "medium", syncFsrs: false });

/** Those that can be played now, in the order of the lobby. */
export const visibleGameModes = atom((get) => {
  get(gameModeConfigsProvider);
  return gameModeInfos.filter(({ code }) => get(gameModeConfigProvider(code)).status === 1);
});

const chosenMode = atom<GameMode | undefined>(undefined);

/** The learner's choice, and an open mode where there is none, or it was closed. */
export const selectedGameModeProvider = atom(
  (get): GameMode => {
    const open = get(visibleGameModes).map(({ code }) => code);
    const chosen = get(chosenMode);
    return chosen && open.includes(chosen) ? chosen : (open[0] ?? "roulette");
  },
  (_get, set, mode: GameMode) => set(chosenMode, mode),
);
