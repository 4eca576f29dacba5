import type { GameRoomSnapshot } from "../../../../core/net/contract/GameRoomSnapshot";
import { useText } from "../../../../core/ui/useText";
import { texts } from "../../texts";
import { GameBanner } from "../../view/GameBanner";
import { confidenceLevels } from "./confidenceLevels";
import { reasonOfRound } from "./reasonOfRound";

/** Shows both bets, and after the round who has won it and why. */
export function BlindRoundBanner({ room, myUid }: { room: GameRoomSnapshot; myUid: number }) {
  const say = useText();
  const { roundResult, players } = room;
  const betOf = (isMine: boolean) => {
    const player = players.find(({ uid }) => (uid === myUid) === isMine);
    return say(
      (confidenceLevels.find(({ level }) => level === player?.confidence) ?? confidenceLevels[0]!).label,
    );
  };
  const isMine = roundResult?.winnerUid === myUid;
  const reason = roundResult && reasonOfRound(roundResult);
  const [colour, text] = !roundResult
    ? ["#818cf8", texts.bothBets(betOf(true), betOf(false))]
    : !reason
      ? ["#f59e0b", texts.nobodysRound]
      : [isMine ? "#10b981" : "#f43f5e", texts[reason](isMine)];
  return (
    <GameBanner colour={colour}>
      <span role="status" className="min-w-0 flex-1 text-center">
        {say(text)}
      </span>
    </GameBanner>
  );
}
