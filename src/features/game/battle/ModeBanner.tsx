import type { ReactNode } from "react";
import RunIcon from "~icons/material-symbols/directions-run-rounded";
import MedalIcon from "~icons/material-symbols/military-tech-rounded";
import LostIcon from "~icons/material-symbols/shield-outline-rounded";
import LifeIcon from "~icons/material-symbols/shield-rounded";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";

function Banner({ colour, children }: { colour: string; children: ReactNode }) {
  return (
    <div
      className="mb-2.5 flex shrink-0 items-center gap-2 rounded-xl border px-3 py-2 font-bold text-sm"
      style={{
        borderColor: `color-mix(in srgb, ${colour} 35%, transparent)`,
        backgroundColor: `color-mix(in srgb, ${colour} 14%, var(--surface))`,
      }}
    >
      {children}
    </div>
  );
}

interface PlayerInTurn {
  name: string;
  isMe: boolean;
}

const mostLives = 5;

/** Who holds the baton, and what mistakes the team can still afford. */
export function RelayStatusBanner({ teamLives, name, isMe }: PlayerInTurn & { teamLives: number }) {
  const say = useText();
  return (
    <Banner colour={isMe ? "#10b981" : "#4f6ef7"}>
      <RunIcon className="shrink-0 text-lg" />
      <span className="min-w-0 flex-1 truncate">{say(isMe ? texts.yourLeg : texts.leg(name))}</span>
      <span role="img" aria-label={say(texts.teamLives(teamLives))} className="flex shrink-0 text-[#6366f1]">
        {Array.from({ length: mostLives }, (_, index) =>
          index < teamLives ? <LifeIcon key={index} /> : <LostIcon key={index} className="opacity-40" />,
        )}
      </span>
    </Banner>
  );
}

export function ArenaStatusBanner({ name, isMe }: PlayerInTurn) {
  const say = useText();
  return (
    <Banner colour="#eab308">
      <MedalIcon className="shrink-0 text-lg text-warning" />
      <span className="min-w-0 flex-1 truncate">{say(isMe ? texts.youChampion : texts.champion(name))}</span>
    </Banner>
  );
}
