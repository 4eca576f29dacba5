import { useSyncExternalStore } from "react";
import StopIcon from "~icons/material-symbols/stop-rounded";
import VolumeIcon from "~icons/material-symbols/volume-up-rounded";
import { AppToast } from "../../../../core/ui/AppToast";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import type { PlayableToken } from "./AutoplayQueue";
import { useCardSide } from "./CardSideContext";
import { texts } from "./texts";

const noSubscription = () => () => {};
const nothingActive = () => undefined;

/** The play button of a sound or speech passage within a text. */
export function PlayChip({ token }: { token: PlayableToken }) {
  const say = useText();
  const { player, isPreview } = useCardSide();
  const activeToken = player?.activeToken ?? nothingActive;
  const active = useSyncExternalStore(player?.subscribe ?? noSubscription, activeToken, activeToken);
  const isPlaying = active === token;
  const name = token.kind === "audio" ? token.fileName : token.text;
  const label = isPlaying
    ? texts.stopSound
    : token.kind === "audio"
      ? texts.playSound(name)
      : texts.speak(name);
  const look = classes(
    "mx-1 inline-flex items-center justify-center rounded-full align-middle transition-colors duration-150",
    isPlaying ? "bg-brand text-on-brand" : "bg-brand-soft text-brand",
  );
  if (!player || isPreview) {
    return (
      <span className={classes(look, "size-[1.6em]")}>
        <VolumeIcon className="text-[1em]" />
      </span>
    );
  }
  const tap = () => {
    if (isPlaying) player.stop();
    else void player.play([token], () => AppToast.error(texts.soundFailed));
  };
  return (
    <button
      type="button"
      aria-label={say(label)}
      onClick={tap}
      className={classes(
        look,
        "relative z-1 size-[max(2rem,1em)] after:absolute after:-inset-1.5 active:scale-95",
      )}
    >
      {isPlaying ? <StopIcon className="size-5/8" /> : <VolumeIcon className="size-5/8" />}
    </button>
  );
}
