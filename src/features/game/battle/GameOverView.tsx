import { useState } from "react";
import LobbyIcon from "~icons/material-symbols/home-rounded";
import AgainIcon from "~icons/material-symbols/replay-rounded";
import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { isAiPlayer } from "../../../core/net/contract/game";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import { useAtomValue, useStore } from "../../../core/state/atom";
import { bottomControls } from "../../../core/ui/bottomControls";
import { takeLostFocus } from "../../../core/ui/navigator/focusTitle";
import { useText } from "../../../core/ui/useText";
import { Button } from "../../../core/ui/widgets/Button";
import { PlayableSounds } from "../../render/view/media/PlayableSounds";
import { gamePriceProvider } from "../match/gameModeConfigs";
import { GameLootCard } from "../result/GameLootCard";
import { GameMatchReportCard } from "../result/GameMatchReportCard";
import { GameRanking } from "../result/GameRanking";
import { GameResultBanner } from "../result/GameResultBanner";
import { GameRewardTiles, GameVersusCard } from "../result/GameVersusCard";
import { GameVictoryConfetti } from "../result/GameVictoryConfetti";
import { commentOn, correctCountOf, type GameMatchOutcome, outcomeOf, scoreOf } from "../result/gameOutcome";
import { accuracyOf, reportOf } from "../result/gameReport";
import { MissedSound } from "../result/MissedSound";
import { texts } from "../texts";
import { GamePrice } from "../view/GamePrice";
import { RoundBackButton } from "../view/GameRoundIconButton";
import { gamePlayerDisplayName } from "../view/gamePlayerDisplayName";
import { playAgain } from "./currentGame";
import type { GameBattle } from "./GameBattle";

/** The result of a match: outcome, rewards and report. */
export function GameOverView({ battle, room }: { battle: GameBattle; room: GameRoomSnapshot }) {
  const say = useText();
  const reward = useAtomValue(battle.reward);
  const { setup } = battle.session;
  const outcome = outcomeOf(room, battle.myUid);
  const isTeam = sharedModeRules[room.mode].isTeam ?? false;
  const other = room.players.find(({ uid }) => uid !== battle.myUid);
  return (
    <>
      <header className="flex shrink-0 items-center gap-3 px-4 pt-2 pb-1">
        <RoundBackButton />
        <h1 ref={takeLostFocus} className="min-w-0 flex-1 text-center font-bold text-lg">
          {say(texts.result)}
        </h1>
        <span className="w-10" />
      </header>
      <main className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto overflow-x-hidden overscroll-y-contain px-4 pt-1 pb-4">
        <GameResultBanner outcome={outcome} isTeam={isTeam} comment={commentOn(room, battle.myUid)} />
        {room.players.length > 2 ? (
          <GameRanking room={room} myUid={battle.myUid} />
        ) : (
          <GameVersusCard
            outcome={outcome}
            isTeam={isTeam}
            myName={setup.nickname || say(texts.me)}
            opponentName={other ? say(gamePlayerDisplayName(other)) : say(isTeam ? texts.mate : texts.rival)}
            isAi={!!other && isAiPlayer(other.uid)}
            hasLeft={!!other?.hasLeft}
            myScore={scoreOf(room, battle.myUid)}
            opponentScore={other ? scoreOf(room, other.uid) : 0}
          />
        )}
        <GameRewardTiles outcome={outcome} reward={reward} />
        {reward?.isLevelUp && (
          <p className="rounded-2xl bg-warning-soft px-4 py-3 text-center font-bold text-sm text-warning">
            {say(texts.leveledUp)}
          </p>
        )}
        <GameLootCard roomId={room.roomId} />
        <Report battle={battle} room={room} outcome={outcome} />
      </main>
      {outcome === "victory" && <GameVictoryConfetti />}
      <GameOverActions battle={battle} />
    </>
  );
}

function GameOverActions({ battle }: { battle: GameBattle }) {
  const say = useText();
  const container = useStore();
  const [isBusy, setBusy] = useState(false);
  const gems = useAtomValue(gamePriceProvider(battle.session.setup.mode));
  return (
    <footer
      ref={bottomControls}
      className="flex shrink-0 gap-2.5 px-4 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]"
    >
      <Button
        kind="quiet"
        icon={<LobbyIcon className="not-when-narrow text-lg" />}
        onClick={() => battle.session.leave()}
        className="min-h-13 flex-1 gap-1.5 border border-line bg-surface px-2 text-ink"
      >
        {say(texts.toLobby)}
      </Button>
      <Button
        icon={<AgainIcon className="not-when-narrow text-lg" />}
        busy={isBusy}
        onClick={async () => {
          setBusy(true);
          await playAgain(container, battle);
          setBusy(false);
        }}
        className="min-h-13 flex-1 gap-1.5 bg-brand-gradient px-2"
      >
        {say(texts.again)}
        <GamePrice gems={gems} />
      </Button>
    </footer>
  );
}

function Report({
  battle,
  room,
  outcome,
}: {
  battle: GameBattle;
  room: GameRoomSnapshot;
  outcome: GameMatchOutcome;
}) {
  const say = useText();
  const tally = useAtomValue(battle.tally);
  const { answered, answerMs, startedAt, endedAt } = tally;
  const { analysis, analysisWaitOver } = useAtomValue(battle.session.state);
  const askedCount = room.players.find(({ uid }) => uid === battle.myUid)?.askedCount ?? 0;
  const accuracy = accuracyOf(correctCountOf(room, battle.myUid), askedCount);
  return (
    <PlayableSounds>
      <GameMatchReportCard
        outcome={outcome}
        accuracy={askedCount > 0 ? accuracy : undefined}
        averageSeconds={answered > 0 ? answerMs / answered / 1000 : 0}
        seconds={startedAt > 0 ? Math.floor((endedAt - startedAt) / 1000) : 0}
        bestCombo={tally.bestCombo}
        report={reportOf(analysis, {
          accuracy,
          isWaitOver: analysisWaitOver,
          overall: say(texts.overallMastery),
        })}
        soundOf={({ title }) => {
          const noteGuid = tally.missed[title];
          return noteGuid && <MissedSound noteGuid={noteGuid} />;
        }}
      />
    </PlayableSounds>
  );
}
