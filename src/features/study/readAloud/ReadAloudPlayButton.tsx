import PauseIcon from "~icons/material-symbols/pause-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import "./readAloud.css";
import { texts } from "./texts";

interface ReadAloudPlayButtonProps {
  isPlaying: boolean;
  onTap: () => void;
}

/** Plays and pauses. It pulsates while something is being read. */
export function ReadAloudPlayButton({ isPlaying, onTap }: ReadAloudPlayButtonProps) {
  const say = useText();
  const icon = (isShown: boolean) =>
    classes("absolute transition-opacity duration-200", !isShown && "opacity-0");
  return (
    <span className="relative flex size-21 items-center justify-center">
      {isPlaying && <span aria-hidden className="read-aloud-ring absolute size-17 rounded-full bg-brand" />}
      <button
        type="button"
        aria-label={say(isPlaying ? texts.pause : texts.play)}
        onClick={onTap}
        className={classes(
          "relative flex size-17 items-center justify-center rounded-full bg-brand text-[2.375rem] text-on-brand",
          isPlaying ? "read-aloud-breath shadow-xl" : "shadow-lg",
        )}
      >
        <PlayIcon className={icon(!isPlaying)} />
        <PauseIcon className={icon(isPlaying)} />
      </button>
    </span>
  );
}
