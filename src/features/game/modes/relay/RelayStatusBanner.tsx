import RunIcon from "~icons/material-symbols/directions-run-rounded";
import LostIcon from "~icons/material-symbols/shield-outline-rounded";
import LifeIcon from "~icons/material-symbols/shield-rounded";
import type { GamePlayerState } from "../../../../core/net/contract/game";
import { teamLives } from "../../../../core/net/contract/gameModes";
import { useText } from "../../../../core/ui/useText";
import { texts } from "../../texts";
import { GameBanner } from "../../view/GameBanner";
import { gamePlayerDisplayName } from "../../view/gamePlayerDisplayName";

/** Shows whose turn it is, and the lives that the team has left. */
export function RelayStatusBanner({ runner, isMe }: { runner: GamePlayerState; isMe: boolean }) {
  const say = useText();
  return (
    <GameBanner colour={isMe ? "#10b981" : "#4f6ef7"}>
      <RunIcon className="not-when-narrow shrink-0 text-lg" />
      <span className="min-w-0 flex-1 truncate">
        {say(isMe ? texts.yourLeg : texts.leg(say(gamePlayerDisplayName(runner))))}
      </span>
      <span
        role="img"
        aria-label={say(texts.teamLives(runner.hp))}
        className="flex shrink-0 items-center text-[#6366f1] text-xs"
      >
        <span className="not-when-narrow mr-1 text-muted">{say(texts.sharedLives)}</span>
        {Array.from({ length: teamLives }, (_, index) =>
          index < runner.hp ? <LifeIcon key={index} /> : <LostIcon key={index} className="opacity-40" />,
        )}
      </span>
    </GameBanner>
  );
}
