import RunIcon from "~icons/material-symbols/directions-run-rounded";
import MedalIcon from "~icons/material-symbols/military-tech-rounded";
import LostIcon from "~icons/material-symbols/shield-outline-rounded";
import LifeIcon from "~icons/material-symbols/shield-rounded";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";
import { GameBanner } from "../view/GameBanner";

interface PlayerInTurn {
  name: string;
  isMe: boolean;
}

const mostLives = 5;

/** Who holds the baton, and what mistakes the team can still afford. */
export function RelayStatusBanner({ teamLives, name, isMe }: PlayerInTurn & { teamLives: number }) {
  const say = useText();
  return (
    <GameBanner colour={isMe ? "#10b981" : "#4f6ef7"}>
      <RunIcon className="shrink-0 text-lg" />
      <span className="min-w-0 flex-1 truncate">{say(isMe ? texts.yourLeg : texts.leg(name))}</span>
      <span role="img" aria-label={say(texts.teamLives(teamLives))} className="flex shrink-0 text-[#6366f1]">
        {Array.from({ length: mostLives }, (_, index) =>
          index < teamLives ? <LifeIcon key={index} /> : <LostIcon key={index} className="opacity-40" />,
        )}
      </span>
    </GameBanner>
  );
}

export function ArenaStatusBanner({ name, isMe }: PlayerInTurn) {
  const say = useText();
  return (
    <GameBanner colour="#eab308">
      <MedalIcon className="shrink-0 text-lg text-warning" />
      <span className="min-w-0 flex-1 truncate">{say(isMe ? texts.youChampion : texts.champion(name))}</span>
    </GameBanner>
  );
}
