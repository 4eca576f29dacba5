import { useState } from "react";
import LobbyIcon from "~icons/material-symbols/home-rounded";
import AgainIcon from "~icons/material-symbols/replay-rounded";
import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { type GameWeakPoint, isAiPlayer } from "../../../core/net/contract/game";
import { useAtomValue, useStore } from "../../../core/state/atom";
import { bottomControls } from "../../../core/ui/bottomControls";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { Button, Spinner } from "../../../core/ui/widgets/Button";
import { Chip } from "../../../core/ui/widgets/Chip";
import { texts } from "../texts";
import { RoundBackButton } from "../view/GameRoundIconButton";
import { playAgain } from "./currentGame";
import type { GameBattle } from "./GameBattle";
import { GameRanking } from "./GameRanking";
import { GameRewardTiles, GameVersusCard } from "./GameVersusCard";
import { correctCountOf, type GameMatchOutcome, outcomeOf } from "./gameOutcome";
import { gamePlayerDisplayName } from "./gamePlayerDisplayName";
import { accuracyOf, masteryOf, percentOf, reportOf } from "./gameReport";

/** How it ended, what it brought, and what to learn from it. */
export function GameOverView({ battle, room }: { battle: GameBattle; room: GameRoomSnapshot }) {
  const say = useText();
  const reward = useAtomValue(battle.reward);
  const { setup } = battle.session;
  const outcome = outcomeOf(room, battle.myUid);
  const other = room.players.find(({ uid }) => uid !== battle.myUid);
  return (
    <>
      <header className="flex shrink-0 items-center gap-3 px-4 pt-2 pb-1">
        <RoundBackButton />
        <h1 className="min-w-0 flex-1 text-center font-bold text-lg">{say(texts.result)}</h1>
        <span className="w-10" />
      </header>
      <main className="flex min-h-0 flex-1 flex-col gap-3 overflow-y-auto overscroll-y-contain px-4 pt-1 pb-4">
        <GameResultBanner outcome={outcome} isTeam={room.mode === "relay"} />
        {room.players.length > 2 ? (
          <GameRanking room={room} myUid={battle.myUid} />
        ) : (
          <GameVersusCard
            outcome={outcome}
            isTeam={room.mode === "relay"}
            myName={setup.nickname || say(texts.me)}
            opponentName={other ? say(gamePlayerDisplayName(other)) : say(texts.rival)}
            isAi={!!other && isAiPlayer(other.uid)}
            myScore={correctCountOf(room, battle.myUid)}
            opponentScore={other ? correctCountOf(room, other.uid) : 0}
          />
        )}
        <GameRewardTiles outcome={outcome} reward={reward} />
        {reward?.isLevelUp && (
          <p className="rounded-2xl bg-warning-soft px-4 py-3 text-center font-bold text-sm text-warning">
            {say(texts.leveledUp)}
          </p>
        )}
        <GameMatchReportCard battle={battle} room={room} />
      </main>
      <GameOverActions battle={battle} />
    </>
  );
}

function GameOverActions({ battle }: { battle: GameBattle }) {
  const say = useText();
  const container = useStore();
  const [isBusy, setBusy] = useState(false);
  return (
    <footer
      ref={bottomControls}
      className="flex shrink-0 gap-2.5 px-4 pt-2 pb-[max(1rem,env(safe-area-inset-bottom))]"
    >
      <Button
        kind="quiet"
        icon={<LobbyIcon className="text-lg" />}
        onClick={() => battle.session.leave()}
        className="min-h-13 flex-1 border border-line bg-surface text-ink"
      >
        {say(texts.toLobby)}
      </Button>
      <Button
        icon={<AgainIcon className="text-lg" />}
        busy={isBusy}
        onClick={async () => {
          setBusy(true);
          await playAgain(container, battle);
          setBusy(false);
        }}
        className="min-h-13 flex-1 bg-brand-gradient"
      >
        {say(texts.again)}
      </Button>
    </footer>
  );
}

const banners = {
  victory: {
    emoji: "🏆",
    title: texts.victory,
    detail: texts.victoryDetail,
    colours: "from-[#5b3df0] via-[#7c5cff] to-[#c14fd6]",
  },
  draw: {
    emoji: "🤝",
    title: texts.draw,
    detail: texts.drawDetail,
    colours: "from-[#b45309] to-[#c2410c]",
  },
  defeat: {
    emoji: "💪",
    title: texts.defeat,
    detail: texts.defeatDetail,
    colours: "from-[#334155] to-[#475569]",
  },
};

function GameResultBanner({ outcome, isTeam }: { outcome: GameMatchOutcome; isTeam: boolean }) {
  const say = useText();
  const { emoji, title, detail, colours } = banners[outcome];
  const teamTitle = outcome === "victory" ? texts.passed : texts.failed;
  return (
    <section
      role="status"
      className={classes(
        "relative flex shrink-0 animate-[question-in_420ms_var(--ease-out-back)] items-center gap-4 overflow-hidden rounded-3xl bg-linear-135 px-5 py-4 text-white",
        colours,
      )}
    >
      <span aria-hidden className="absolute -top-10 -right-6 size-32 rounded-full bg-white/10" />
      <span aria-hidden className="text-5xl">
        {emoji}
      </span>
      <span className="relative min-w-0">
        <span className="block font-black text-2xl">{say(isTeam ? teamTitle : title)}</span>
        <span className="block text-sm text-white/90">{say(detail)}</span>
      </span>
    </section>
  );
}

function GameMatchReportCard({ battle, room }: { battle: GameBattle; room: GameRoomSnapshot }) {
  const say = useText();
  const { rounds, answered, answerMs, bestCombo, startedAt, endedAt } = useAtomValue(battle.tally);
  const { analysis, analysisWaitOver } = useAtomValue(battle.session.state);
  const accuracy = accuracyOf(correctCountOf(room, battle.myUid), rounds);
  const report = reportOf(analysis, { accuracy, isWaitOver: analysisWaitOver });
  const average = answered > 0 ? (answerMs / answered / 1000).toFixed(1) : "—";
  return (
    <section className="rounded-3xl border border-line/60 bg-surface p-4 shadow-card">
      <h2 className="flex items-baseline justify-between gap-2 font-bold text-base">
        {say(texts.report)}
        <span className="font-semibold text-muted text-xs">
          {say(texts.timeUsed(startedAt > 0 ? Math.floor((endedAt - startedAt) / 1000) : 0))}
        </span>
      </h2>
      <dl className="mt-3 grid grid-cols-3 gap-2">
        <GameStatTile label={say(texts.accuracy)}>{percentOf(accuracy)}%</GameStatTile>
        <GameStatTile label={say(texts.averageTime)}>{say(texts.seconds(average))}</GameStatTile>
        <GameStatTile label={say(texts.bestCombo)}>{bestCombo}</GameStatTile>
      </dl>
      {report ? (
        <>
          {report.weakPoints.map((point, index) => (
            <WeakPointMasteryRow key={index} {...point} />
          ))}
          {report.comments.map((comment) => (
            <p key={comment.en} className="mt-3 text-sm">
              {say(comment)}
            </p>
          ))}
        </>
      ) : (
        <p role="status" className="mt-3 flex items-center gap-2 text-muted text-sm">
          <Spinner />
          {say(texts.analysisComing)}
        </p>
      )}
    </section>
  );
}

function GameStatTile({ label, children }: { label: string; children: React.ReactNode }) {
  return (
    <div className="flex flex-col-reverse items-center rounded-2xl bg-raised px-1 py-2.5 text-center">
      <dt className="text-muted text-xs">{label}</dt>
      <dd className="font-black text-lg tabular-nums">{children}</dd>
    </div>
  );
}

const bars = { success: "bg-success", warning: "bg-amber", danger: "bg-danger" };

function WeakPointMasteryRow({ title, accuracy, comment }: GameWeakPoint) {
  const say = useText();
  const mastery = masteryOf(accuracy);
  return (
    <div className="mt-3.5">
      <p className="flex items-center gap-2 text-sm">
        <span className="line-clamp-2 min-w-0 flex-1 font-bold">{title}</span>
        <Chip tone={mastery.tone}>{say(mastery.title)}</Chip>
        <span className="font-extrabold tabular-nums">{percentOf(accuracy)}%</span>
      </p>
      <div aria-hidden className="mt-1.5 h-1.5 overflow-hidden rounded-full bg-raised">
        <div
          className={classes(
            "h-full animate-[fill-in_800ms_cubic-bezier(0.215,0.61,0.355,1)] rounded-full",
            bars[mastery.tone],
          )}
          style={{ width: `${Math.min(Math.max(accuracy, 0.04), 1) * 100}%` }}
        />
      </div>
      {comment && <p className="mt-1.5 line-clamp-4 text-muted text-sm">{comment}</p>}
    </div>
  );
}
