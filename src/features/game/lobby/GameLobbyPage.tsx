import StreakIcon from "~icons/material-symbols/local-fire-department-rounded";
import RulesIcon from "~icons/material-symbols/tune-rounded";
import { AuthNotifier } from "../../../core/net/AuthNotifier";
import type { GameMode } from "../../../core/net/contract/gameModes";
import { useAtom, useAtomValue, useStore } from "../../../core/state/atom";
import { reload } from "../../../core/state/reload";
import { useReloadOnShow } from "../../../core/state/useReloadOnShow";
import { classes } from "../../../core/ui/classes";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useNavigator } from "../../../core/ui/navigator/navigatorProvider";
import { useRetryOnReturn } from "../../../core/ui/useRetryOnReturn";
import { useText } from "../../../core/ui/useText";
import { Chip } from "../../../core/ui/widgets/Chip";
import { IconButton } from "../../../core/ui/widgets/IconButton";
import { PullToRefresh } from "../../../core/ui/widgets/PullToRefresh";
import { Skeleton } from "../../../core/ui/widgets/Skeleton";
import { EnergyCounterChip } from "../../economy/EnergyCounterChip";
import { homeStatsProvider } from "../../stats/homeStatsProvider";
import { battleDeckSelectionProvider } from "../match/battleDeckSelection";
import { gameModeConfigsProvider } from "../match/gameModeConfigs";
import { gameStatsProvider } from "../match/gameStats";
import { GameSfxToggleButton } from "../sound/GameAudioSection";
import { gameSoundsProvider } from "../sound/gameSounds";
import { texts } from "../texts";
import { ArenaHeader } from "./ArenaHeader";
import { BattleDeckChip } from "./BattleDeckChip";
import { GameModeCard } from "./GameModeCard";
import { GameRulesSheet } from "./GameRulesSheet";
import { selectedGameModeProvider, visibleGameModes } from "./matchSettings";
import { showBattleDeckPicker } from "./showBattleDeckPicker";
import { isStartingGame, startFromLobby } from "./startFromLobby";

/** The game tab, where the learner chooses a mode and a deck and starts a match. */
export function GameLobbyPage() {
  const container = useStore();
  const [{ data: stats, error }, retry] = useAtom(gameStatsProvider);
  // Refreshes on each visit, and so after each match.
  useReloadOnShow(gameStatsProvider);
  useRetryOnReturn(error !== undefined, retry);
  return (
    <PullToRefresh onRefresh={() => reload(container, [gameModeConfigsProvider, gameStatsProvider])}>
      <div className="mx-auto flex max-w-3xl flex-col gap-4 px-4 pt-3 pb-32">
        <LobbyHeader />
        <ArenaHeader mode={useAtomValue(selectedGameModeProvider)} stats={stats} />
        <ModeSection />
      </div>
    </PullToRefresh>
  );
}

function LobbyHeader() {
  const say = useText();
  const { user } = useAtomValue(AuthNotifier);
  const { data: study, error } = useAtomValue(homeStatsProvider);
  const isCounting = !study && error === undefined;
  return (
    <header>
      <div className="flex items-center gap-2">
        <h1 ref={takeLostFocus} className="min-w-0 flex-1 text-balance font-black text-xl tracking-tight">
          {say(texts.greeting(user?.username || say(texts.guest)))}
        </h1>
        <GameSfxToggleButton />
      </div>
      <div className={classes("mt-1 flex flex-wrap items-center gap-1", isCounting && "invisible")}>
        <Chip tone="warning" icon={<StreakIcon className="text-sm" />}>
          {say(texts.streak(study?.streakDays ?? 0))}
        </Chip>
        <EnergyCounterChip asset="energy" />
        <EnergyCounterChip asset="gem" />
      </div>
    </header>
  );
}

function ModeSection() {
  const say = useText();
  const container = useStore();
  const navigator = useNavigator();
  const deck = useAtomValue(battleDeckSelectionProvider);
  return (
    <section className="@container">
      <div className="mb-2.5 flex items-center justify-between gap-1">
        {/* Hidden with large text, to leave room for the name of the deck. */}
        <h2 className="mr-auto shrink-0 font-bold text-lg @max-[17rem]:sr-only">{say(texts.duelModes)}</h2>
        <BattleDeckChip deck={deck} onTap={() => showBattleDeckPicker(container)} />
        <IconButton
          icon={<RulesIcon />}
          label={say(texts.rulesAndSettings)}
          onClick={() => navigator.showSheet(() => <GameRulesSheet />)}
          className="-mr-2"
        />
      </div>
      <ModeGrid />
    </section>
  );
}

function ModeGrid() {
  const container = useStore();
  const [{ data, error }, retry] = useAtom(gameModeConfigsProvider);
  useRetryOnReturn(error !== undefined, retry);
  const modes = useAtomValue(visibleGameModes);
  const [selected, select] = useAtom(selectedGameModeProvider);
  const isStarting = useAtomValue(isStartingGame);

  const onTap = (mode: GameMode) => {
    if (mode === selected) {
      void startFromLobby(container);
      return;
    }
    container.get(gameSoundsProvider).playSfx("uiTab");
    select(mode);
  };

  const isKnown = data !== undefined || error !== undefined;
  return (
    <div className="grid grid-cols-2 gap-2.5">
      {isKnown
        ? modes.map((mode) => (
            <GameModeCard
              key={mode}
              mode={mode}
              isSelected={mode === selected}
              isBusy={isStarting}
              onTap={() => onTap(mode)}
            />
          ))
        : Array.from({ length: 4 }, (_, index) => <Skeleton key={index} className="h-33" />)}
    </div>
  );
}
