import type { GameMode } from "../../../core/net/contract/gameModes";
import { classes } from "../../../core/ui/classes";
import { gameModeInfos } from "../gameModeInfos";

/** The icon of a mode, at twice the font size. */
export function ModePicture({ mode, className }: { mode: GameMode; className?: string }) {
  const { Icon, colours } = gameModeInfos[mode];
  const [from, to] = colours;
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
