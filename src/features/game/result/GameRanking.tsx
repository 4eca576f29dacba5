import type { GameRoomSnapshot } from "../../../core/net/contract/GameRoomSnapshot";
import { isAiPlayer } from "../../../core/net/contract/game";
import { sharedModeRules } from "../../../core/net/contract/gameModes";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";
import { gamePlayerDisplayName } from "../view/gamePlayerDisplayName";
import { LetterAvatar } from "../view/LetterAvatar";
import { correctCountOf } from "./gameOutcome";

const medals = ["🥇", "🥈", "🥉"];

/** The ranking of a match with more than two players. A team has no places. */
export function GameRanking({ room, myUid }: { room: GameRoomSnapshot; myUid: number }) {
  const say = useText();
  const players = room.players
    .map((player) => ({ ...player, count: correctCountOf(room, player.uid) }))
    // Players who have left come last. If counts are equal, the winner comes first.
    .sort(
      (a, b) =>
        Number(a.hasLeft) - Number(b.hasLeft) ||
        b.count - a.count ||
        Number(b.uid === room.winnerUid) - Number(a.uid === room.winnerUid),
    );
  return (
    <ol className="flex flex-col gap-1 rounded-3xl border border-line/60 bg-surface p-2.5 shadow-card">
      {players.map((player, index) => {
        const isMe = player.uid === myUid;
        return (
          <li
            key={player.uid}
            className={classes("flex items-center gap-3 rounded-2xl px-2.5 py-1.5", isMe && "bg-brand-soft")}
          >
            {!sharedModeRules[room.mode].isTeam && (
              <span className="w-6 shrink-0 text-center font-extrabold text-muted text-sm">
                {player.hasLeft ? "–" : (medals[index] ?? index + 1)}
              </span>
            )}
            <LetterAvatar
              name={player.name}
              isAi={isAiPlayer(player.uid)}
              side={isMe ? "mine" : "theirs"}
              className="text-[0.8rem]"
            />
            <span className="min-w-0 flex-1 truncate font-bold text-base">
              {say(gamePlayerDisplayName(player))}
            </span>
            <span className="shrink-0 font-semibold text-sm tabular-nums">
              {say(player.hasLeft ? texts.left : texts.rightAnswers(player.count))}
            </span>
          </li>
        );
      })}
    </ol>
  );
}
