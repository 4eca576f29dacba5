import { useEffect, useState, useSyncExternalStore } from "react";
import PauseIcon from "~icons/material-symbols/pause-rounded";
import PlayIcon from "~icons/material-symbols/play-arrow-rounded";
import SpeechIcon from "~icons/material-symbols/record-voice-over-rounded";
import { AppToast } from "../../../../core/ui/AppToast";
import { classes } from "../../../../core/ui/classes";
import { useText } from "../../../../core/ui/useText";
import type { AutoplayQueue, PlayableToken } from "./AutoplayQueue";
import { useCardSide } from "./CardSideContext";
import { useMediaUrl } from "./mediaUrls";
import { PlayChip } from "./PlayChip";
import { texts } from "./texts";

/** In pixels, at most 24. */
const waveformBarHeights = [
  8, 16, 20, 12, 24, 16, 8, 20, 12, 16, 8, 20, 12, 24, 16, 8, 20, 12, 16, 8, 12, 20, 16, 8, 12, 20, 8, 16,
];
const barOpacities = [0.4, 0.6, 1, 0.5, 1, 0.7, 0.4, 0.8, 0.5, 0.6];

/** A sound or speech passage on a line of its own. Shows its progress and can be paused. */
export function InlineAudio({ token }: { token: PlayableToken }) {
  const { player, isPreview } = useCardSide();
  return player && !isPreview ? <SoundBar token={token} player={player} /> : <PlayChip token={token} />;
}

function SoundBar({ token, player }: { token: PlayableToken; player: AutoplayQueue }) {
  const say = useText();
  const isPlaying = useSyncExternalStore(player.subscribe, () => player.activeToken() === token);
  const place = useSyncExternalStore(player.subscribe, () => player.placeOf(token));
  const played = place?.length ? Math.round((place.at / place.length) * waveformBarHeights.length) : 0;
  const play = () => player.play([token], () => AppToast.error(texts.soundFailed));
  const isSpeech = token.kind === "tts";
  const Icon = isPlaying ? PauseIcon : isSpeech ? SpeechIcon : PlayIcon;
  const start = isSpeech ? texts.speak(token.text) : texts.playSound(token.fileName);
  // In a narrow place, such as a table cell, only the button is shown.
  return (
    <span className="@container my-1.5 inline-flex w-full min-w-8 max-w-72 select-none font-sans">
      <span className="flex min-w-0 flex-1 items-center gap-2 rounded-xl border-line @min-[8rem]:border @min-[8rem]:bg-page @min-[8rem]:px-3 @min-[8rem]:py-2">
        <button
          type="button"
          aria-label={say(isPlaying ? texts.pauseSound : start)}
          onClick={isPlaying ? player.pause : play}
          className="relative flex size-8 shrink-0 items-center justify-center rounded-full bg-brand text-on-brand shadow-sm after:absolute after:-inset-2 active:scale-95"
        >
          <Icon className="text-xl" />
        </button>
        <span
          aria-hidden
          className={classes(
            "@min-[8rem]:flex hidden h-6 min-w-0 flex-1 items-center justify-between overflow-hidden",
            isPlaying && !place && "animate-pulse",
          )}
        >
          {waveformBarHeights.map((height, bar) => (
            <span
              key={bar}
              className={classes("w-[3px] shrink rounded-full", bar < played ? "bg-brand" : "bg-line")}
              style={{ height, opacity: bar < played ? barOpacities[bar % barOpacities.length] : 1 }}
            />
          ))}
        </span>
        <span className="@max-[12rem]:hidden empty:hidden font-medium text-muted text-xs tabular-nums">
          {isSpeech ? (
            token.lang.replaceAll("_", "-").toUpperCase()
          ) : (
            <SoundTime fileName={token.fileName} at={place?.at} />
          )}
        </span>
      </span>
    </span>
  );
}

function SoundTime({ fileName, at }: { fileName: string; at?: number }) {
  const wholeLength = useSoundLength(fileName);
  // For a single word, this would only show 0:00.
  return wholeLength >= 1 && formatSoundTime(at || wholeLength);
}

/** In seconds; 0 while it is unknown. */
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
