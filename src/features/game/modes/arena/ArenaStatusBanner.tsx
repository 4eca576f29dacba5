import MedalIcon from "~icons/material-symbols/military-tech-rounded";
import type { GamePlayerState } from "../../../../core/net/contract/game";
import { sharedModeRules } from "../../../../core/net/contract/gameModes";
import { useText } from "../../../../core/ui/useText";
import { Chip } from "../../../../core/ui/widgets/Chip";
import { texts } from "../../texts";
import { GameBanner } from "../../view/GameBanner";
import { gamePlayerDisplayName } from "../../view/gamePlayerDisplayName";

export function ArenaStatusBanner({ champion, isMe }: { champion: GamePlayerState; isMe: boolean }) {
  const say = useText();
  return (
    <GameBanner colour="#eab308">
      <MedalIcon className="shrink-0 text-lg text-warning" />
      <span className="min-w-0 flex-1 truncate">
        {say(isMe ? texts.youChampion : texts.champion(say(gamePlayerDisplayName(champion))))}
      </span>
      <span className="not-when-narrow flex shrink-0">
        <Chip tone="warning">{say(sharedModeRules.arena.name)}</Chip>
      </span>
    </GameBanner>
  );
}
