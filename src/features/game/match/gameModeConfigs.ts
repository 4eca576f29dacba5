import { apiClientProvider } from "../../../core/net/apiClientProvider";
import { fetchModeConfigs, type GameModeConfig } from "../../../core/net/contract/game";
import { type GameMode, roundsWith, usualRounds } from "../../../core/net/contract/gameModes";
import { gameTimes } from "../../../core/net/contract/gameTimes";
import { atom } from "../../../core/state/atom";
import { atomFamily } from "../../../core/state/atomFamily";
import { loaded } from "../../../core/state/loaded";
import { battleDeckSelectionProvider } from "./battleDeckSelection";

/** The server's settings for each mode: whether it is open, its price and its times. */
export const gameModeConfigsProvider = loaded(
  async (get) =>
    (await get(apiClientProvider).call(fetchModeConfigs, undefined, { isBackground: true })).list,
);

const defaultConfig = (modeCode: string): GameModeConfig => ({
  id: 0,
  modeCode,
  modeName: modeCode,
  costAmount: 1,
  status: 1,
  remark: "",
  defaultTotalRounds: usualRounds(modeCode),
  defaultAnswerSec: gameTimes.answer,
  defaultBetSec: gameTimes.bet,
});

/** The settings of one mode. Defaults apply until those of the server are loaded. */
export const gameModeConfigProvider = atomFamily((code: string) =>
  atom(
    (get) =>
      get(gameModeConfigsProvider).data?.find(({ modeCode }) => modeCode === code) ?? defaultConfig(code),
  ),
);

const positiveOr = (value: number, fallback: number) => (value < 1 ? fallback : value);

/** Replaces missing values by defaults. */
export const matchDefaultsOf = (config: GameModeConfig) => {
  const rounds = positiveOr(config.defaultTotalRounds, 5);
  return {
    rounds,
    questionSeconds: positiveOr(config.defaultAnswerSec, 20),
    betSeconds: config.defaultBetSec,
    gemsARound: positiveOr(config.costAmount, 1),
  };
};

/** The price of a match with the selected deck, in gems. `undefined` until the server's prices are loaded. */
export const gamePriceProvider = atomFamily((mode: GameMode) =>
  atom((get) => {
    if (!get(gameModeConfigsProvider).data) return undefined;
    const { rounds, gemsARound } = matchDefaultsOf(get(gameModeConfigProvider(mode)));
    const questions = get(battleDeckSelectionProvider)?.questions ?? rounds;
    return roundsWith(questions, { mode, wanted: rounds }) * gemsARound;
  }),
);
