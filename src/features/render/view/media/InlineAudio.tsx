import { useEffect, useState, useSyncExternalStore } from "react";
import PauseIcon from "~icons/material-symbols/pause-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import { AppToast } from "../../../../core/ui/AppToast";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import type { AudioContentToken } from "../../contentTokens";
import type { AutoplayQueue } from "./AutoplayQueue";
import { useCardSide } from "./CardSideContext";
import { useMediaUrl } from "./mediaUrls";
import { PlayChip } from "./PlayChip";
import { texts } from "./texts";

/** Out of 24. */
const waveformBarHeights = [
  8, 16, 20, 12, 24, 16, 8, 20, 12, 16, 8, 20, 12, 24, 16, 8, 20, 12, 16, 8, 12, 20, 16, 8, 12, 20, 8, 16,
];
const barOpacities = [0.4, 0.6, 1, 0.5, 1, 0.7, 0.4, 0.8, 0.5, 0.6];

/** A sound that has a line of its card to itself: it shows how far it is, and can be paused. */
export function InlineAudio({ token }: { token: AudioContentToken }) {
  const { player, isPreview } = useCardSide();
  return player && !isPreview ? <SoundBar token={token} player={player} /> : <PlayChip token={token} />;
}

function SoundBar({ token, player }: { token: AudioContentToken; player: AutoplayQueue }) {
  const say = useText();
  const isPlaying = useSyncExternalStore(player.subscribe, () => player.activeToken() === token);
  const place = useSyncExternalStore(player.subscribe, () => player.placeOf(token));
  const wholeLength = useSoundLength(token.fileName);
  const played = place?.length ? Math.round((place.at / place.length) * waveformBarHeights.length) : 0;
  const play = () => player.play([token], () => AppToast.error(texts.soundFailed));
  const Icon = isPlaying ? PauseIcon : PlayIcon;
  return (
    <span className="@container my-1.5 inline-flex w-full max-w-72 select-none items-center gap-2 rounded-xl border border-line bg-page px-3 py-2 font-sans">
      <button
        type="button"
        aria-label={say(isPlaying ? texts.pauseSound : texts.playSound(token.fileName))}
        onClick={isPlaying ? player.pause : play}
        className="relative flex size-8 shrink-0 items-center justify-center rounded-full bg-brand text-on-brand shadow-sm after:absolute after:-inset-2 active:scale-95"
      >
        <Icon className="text-xl" />
      </button>
      <span aria-hidden className="flex h-6 min-w-0 flex-1 items-center justify-between overflow-hidden">
        {waveformBarHeights.map((height, bar) => (
          <span
            key={bar}
            className={classes("w-[3px] shrink rounded-full", bar < played ? "bg-brand" : "bg-line")}
            style={{ height, opacity: bar < played ? barOpacities[bar % barOpacities.length] : 1 }}
          />
        ))}
      </span>
      {/* Of a word it would only say 0:00. */}
      {wholeLength >= 1 && (
        <span className="@max-[11rem]:hidden font-medium text-muted text-xs tabular-nums">
          {formatSoundTime(place?.at || wholeLength)}
        </span>
      )}
    </span>
  );
}

/** In seconds; 0 where nobody can tell yet. */
function useSoundLength(fileName: string): number {
  const url = useMediaUrl(fileName);
  const [length, setLength] = useState(0);
  useEffect(() => {
    if (!url) return;
    const audio = new Audio();
    audio.preload = "metadata";
    audio.onloadedmetadata = () => setLength(Number.isFinite(audio.duration) ? audio.duration : 0);
    audio.src = url;
    return () => audio.removeAttribute("src");
  }, [url]);
  return length;
}

function formatSoundTime(seconds: number): string {
  const whole = Math.floor(seconds);
  return `${Math.floor(whole / 60) % 60}:${String(whole % 60).padStart(2, "0")}`;
}
