import type { ReactNode } from "react";
import HeartIcon from "~icons/material-symbols/favorite-rounded";
import PersonIcon from "~icons/material-symbols/person-rounded";
import AiIcon from "~icons/material-symbols/smart-toy-rounded";
import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { type GamePlayerState, isAiPlayer } from "../../../core/net/contract/game";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { FloatingBob } from "../../../core/ui/widgets/FloatingBob";
import { GlowHalo } from "../../../core/ui/widgets/GlowHalo";
import { gameModeInfos } from "../gameModeInfos";
import { scoreOf } from "../result/gameOutcome";
import { texts } from "../texts";
import { gamePlayerDisplayName } from "../view/gamePlayerDisplayName";
import { LetterAvatar, type Side } from "../view/LetterAvatar";

interface GameBattleHeaderProps {
  myUid: number;
  myName: string;
  opponentName: string;
  room: GameRoomSnapshot | undefined;
  /** The players who may answer now. `undefined` means all. */
  answerers: readonly number[] | undefined;
  /** What the mode shows beside a player's name. */
  badge: (player: GamePlayerState) => ReactNode;
}

/** Shows the score, the round, and who may answer. */
export function GameBattleHeader(props: GameBattleHeaderProps) {
  const say = useText();
  return (
    <section
      aria-label={say(texts.score)}
      className="mx-4 shrink-0 rounded-3xl border border-line/60 bg-surface px-3.5 py-2.5 shadow-card"
    >
      {isDuel(props.room) ? <Duel {...props} /> : <ManyPlayers {...props} />}
    </section>
  );
}

const isDuel = (room: GameRoomSnapshot | undefined) =>
  !room || (room.players.length <= 2 && !sharedModeRules[room.mode].isTeam);

const standingOf = (room: GameRoomSnapshot, player: GamePlayerState | undefined) =>
  gameModeInfos[room.mode].standing === "lives" ? (player?.hp ?? 1) : scoreOf(room, player?.uid ?? 0);

function Duel({ myUid, myName, opponentName, room, answerers, badge }: GameBattleHeaderProps) {
  const say = useText();
  const me = room?.players.find(({ uid }) => uid === myUid);
  const other = room?.players.find(({ uid }) => uid !== myUid);
  const [mine, theirs] = [me, other].map((player) => (room ? standingOf(room, player) : 0)) as [
    number,
    number,
  ];
  const standing = room && gameModeInfos[room.mode].standing;
  const share = mine + theirs < 1 ? 0.5 : mine / (mine + theirs);
  const panel = (player: GamePlayerState | undefined, side: Side) => {
    const isAnswering =
      room?.status === "inRound" &&
      !!player &&
      !player.hasAnswered &&
      (answerers?.includes(player.uid) ?? true);
    const result = room?.roundResult?.results.find(({ uid }) => uid === player?.uid);
    return {
      side,
      score: side === "mine" ? mine : theirs,
      isLives: standing === "lives",
      unit: standing === "wins" ? texts.winsUnit : texts.correctUnit,
      combo: player?.combo ?? 0,
      badge: player && badge(player),
      state: player?.hasAnswered
        ? { isRight: result?.answered ? result.isCorrect : undefined }
        : isAnswering && ("answering" as const),
    };
  };
  return (
    <>
      <div className="flex items-center justify-between gap-1">
        <GamePlayerPanel name={myName} {...panel(me, "mine")} />
        <div className="flex shrink-0 flex-col items-center">
          <span
            aria-hidden
            className="bg-linear-135 from-(--mine-to) to-(--theirs-to) bg-clip-text pr-1 font-black text-xl text-transparent italic"
          >
            VS
          </span>
          <RoundCount room={room} />
        </div>
        <GamePlayerPanel
          isAi={!!other && isAiPlayer(other.uid)}
          name={(other?.name && say(gamePlayerDisplayName(other))) || opponentName}
          {...panel(other, "theirs")}
        />
      </div>
      <div aria-hidden className="mt-2 flex h-2 gap-1 overflow-hidden rounded-full">
        <span
          className="rounded-full bg-linear-to-r from-(--mine-from) to-(--mine-to) transition-[flex-grow] duration-500 ease-out-soft"
          style={{ flexGrow: Math.max(share, 0.02) }}
        />
        <span
          className="rounded-full bg-linear-to-l from-(--theirs-from) to-(--theirs-to) transition-[flex-grow] duration-500 ease-out-soft"
          style={{ flexGrow: Math.max(1 - share, 0.02) }}
        />
      </div>
    </>
  );
}

function RoundCount({ room }: { room: GameRoomSnapshot | undefined }) {
  const say = useText();
  return (
    <span className="font-bold text-muted text-xs tabular-nums">
      {say(texts.roundOf(Math.max(room?.currentRound ?? 1, 1), room?.totalRounds ?? 5))}
    </span>
  );
}

interface GamePlayerPanelProps {
  name: string;
  isAi?: boolean;
  side: Side;
  score: number;
  isLives: boolean;
  unit: Text;
  combo: number;
  badge: ReactNode;
  /** `isRight` is `undefined` until the result is known. */
  state: "answering" | { isRight: boolean | undefined } | false;
}

/** One side of a duel; the right one mirrors the left. */
function GamePlayerPanel({
  name,
  isAi,
  side,
  score,
  isLives,
  unit,
  combo,
  badge,
  state,
}: GamePlayerPanelProps) {
  const say = useText();
  const isMine = side === "mine";
  return (
    <div
      className={classes(
        "flex min-w-0 flex-1 items-center gap-2.5",
        !isMine && "flex-row-reverse text-right",
      )}
    >
      <span className="not-when-narrow relative shrink-0">
        <GlowHalo isActive={state === "answering"} colour={isMine ? "#6366f1" : "#f43f5e"}>
          <LetterAvatar name={name} side={side} isAi={isAi} className="text-base" />
        </GlowHalo>
        {isMine && (
          <span className="absolute -top-1 -left-1.5 rounded-full bg-[#0369a1] px-1.5 font-extrabold text-[0.625rem] text-white leading-4">
            {say(texts.myTag)}
          </span>
        )}
        {combo > 1 && (
          <span className="absolute -bottom-1 left-1/2 -translate-x-1/2 whitespace-nowrap rounded-full bg-[#c2410c] px-1.5 font-extrabold text-[0.6875rem] text-white leading-4">
            🔥{combo}
          </span>
        )}
      </span>
      <div className={classes("flex min-w-0 flex-col", !isMine && "items-end")}>
        <span
          className={classes(
            "flex items-center gap-1 font-black text-2xl tabular-nums leading-none",
            isLives && score === 0 ? "text-muted" : isMine ? "text-(--mine)" : "text-(--theirs)",
          )}
        >
          {isLives && <HeartIcon className="text-[#ef4444] text-lg" />}
          <span key={score} className="animate-[icon-in_300ms_var(--ease-out-back)]">
            {score}
          </span>
          {!isLives && <span className="font-bold text-muted text-xs">{say(unit)}</span>}
        </span>
        <span className="flex max-w-full items-center gap-1 text-xs">
          <span className="truncate font-semibold">{name}</span>
          {badge}
        </span>
        <span className="not-when-low h-4.5">{state && <StateBadge state={state} side={side} />}</span>
      </div>
    </div>
  );
}

function StateBadge({ state, side }: { state: "answering" | { isRight: boolean | undefined }; side: Side }) {
  const say = useText();
  if (state === "answering")
    return (
      <FloatingBob>
        <span
          className="rounded-full px-1.5 font-bold text-[0.6875rem] leading-4.5"
          style={{
            color: side === "mine" ? "var(--mine)" : "var(--theirs)",
            backgroundColor: `color-mix(in srgb, ${side === "mine" ? "var(--mine)" : "var(--theirs)"} 12%, transparent)`,
          }}
        >
          {say(texts.answering)}
        </span>
      </FloatingBob>
    );
  const mark = state.isRight === undefined ? "" : state.isRight ? " ✓" : " ✕";
  return (
    <span
      className={classes(
        "whitespace-nowrap rounded-full px-1.5 font-bold text-[0.6875rem] leading-4.5",
        state.isRight === false ? "bg-danger-soft text-danger" : "bg-success-soft text-success",
      )}
    >
      {say(texts.answered)}
      {mark}
    </span>
  );
}

/** For more than two players: a list with each player's score. */
function ManyPlayers({ myUid, myName, room, answerers }: GameBattleHeaderProps) {
  const say = useText();
  if (!room) return null;
  const me = room.players.find(({ uid }) => uid === myUid);
  return (
    <>
      <div className="flex items-center gap-2.5">
        <LetterAvatar name={myName} side="mine" className="text-[0.8rem]" />
        <span className="min-w-0 flex-1 truncate font-bold text-sm">{myName}</span>
        <RoundCount room={room} />
        <span className="font-black text-(--mine) text-2xl tabular-nums">{standingOf(room, me)}</span>
      </div>
      <ul className="one-row-when-low mt-2 flex flex-wrap gap-1.5">
        {room.players
          .filter(({ uid }) => uid !== myUid)
          .map((player) => (
            <li
              key={player.uid}
              className={classes(
                "flex min-w-0 items-center gap-1 rounded-full border px-2 py-0.5 font-semibold text-xs",
                answerers?.includes(player.uid) ? "border-brand bg-brand-soft text-brand" : "border-line",
              )}
            >
              <span className="not-when-low">{isAiPlayer(player.uid) ? <AiIcon /> : <PersonIcon />}</span>
              <span className="max-w-18 truncate">{say(gamePlayerDisplayName(player))}</span>
              <span className="font-extrabold tabular-nums">{standingOf(room, player)}</span>
            </li>
          ))}
      </ul>
    </>
  );
}
