import type { ComponentType, SVGProps } from "react";
import SpeedIcon from "~icons/material-symbols/bolt-rounded";
import RouletteIcon from "~icons/material-symbols/casino";
import SurvivalIcon from "~icons/material-symbols/favorite-rounded";
import RelayIcon from "~icons/material-symbols/groups-rounded";
import BlindIcon from "~icons/material-symbols/psychology-rounded";
import TurnIcon from "~icons/material-symbols/swords-rounded";
import ArenaIcon from "~icons/material-symbols/trophy-rounded";
import type { GameMode } from "../../../core/net/contract/game";
import { classes } from "../../../core/ui/classes";
import { gameModeInfoOf } from "../gameModeInfos";

const icons: Readonly<Record<GameMode, ComponentType<SVGProps<SVGSVGElement>>>> = {
  roulette: RouletteIcon,
  survival: SurvivalIcon,
  speed: SpeedIcon,
  relay: RelayIcon,
  blind: BlindIcon,
  arena: ArenaIcon,
  turn_duel: TurnIcon,
};

/** The badge of a mode. Its size is that of the text around it, times two. */
export function ModePicture({ mode, className }: { mode: GameMode; className?: string }) {
  const Icon = icons[mode];
  const [from, to] = gameModeInfoOf(mode).colours;
  return (
    <span
      aria-hidden
      className={classes(
        "relative inline-flex size-[2em] shrink-0 items-center justify-center overflow-hidden rounded-[0.6em] text-white",
        className,
      )}
      style={{
        backgroundImage: `linear-gradient(135deg, ${from}, ${to})`,
        boxShadow: `0 0.3em 0.8em -0.3em ${to}`,
      }}
    >
      <span className="absolute -top-[0.9em] -left-[0.5em] size-[2em] rounded-full bg-white/25" />
      <Icon className="relative size-[1.25em] drop-shadow-[0_0.06em_0.08em_rgb(0_0_0/0.25)]" />
    </span>
  );
}
