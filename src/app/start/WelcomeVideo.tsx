import { useEffect, useRef, useState } from "react";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import { StartupTrace } from "../../core/StartupTrace";
import { useText } from "../../core/ui/useText";
import { texts } from "./texts";

const patienceMs = 4000;

interface WelcomeVideoProps {
  address: string;
  /** Ended, skipped, or it cannot be played. */
  onEnd: () => void;
}

/** Lies over the start page once the video really plays, and goes when it is over. */
export function WelcomeVideo({ address, onEnd }: WelcomeVideoProps) {
  const say = useText();
  const video = useRef<HTMLVideoElement>(null);
  const [isPlaying, setPlaying] = useState(false);

  useEffect(() => {
    const player = video.current;
    if (!player) return;
    const giveUp = () => {
      StartupTrace.markOnce("splash.video.failed", "回退为直接展示启动页");
      onEnd();
    };
    const patience = setTimeout(giveUp, patienceMs);
    const begin = async () => {
      try {
        // A browser refuses sound before the first tap.
        await player.play().catch(() => {
          player.muted = true;
          return player.play();
        });
        setPlaying(true);
        StartupTrace.markOnce("splash.video.playing");
      } catch {
        giveUp();
      } finally {
        clearTimeout(patience);
      }
    };
    begin();
    return () => {
      clearTimeout(patience);
      player.pause();
    };
  }, [onEnd]);

  const end = () => {
    StartupTrace.mark("splash.video.finished");
    onEnd();
  };
  return (
    <div className="absolute inset-0 bg-black transition-opacity" style={{ opacity: isPlaying ? 1 : 0 }}>
      {/* biome-ignore lint/a11y/useMediaCaption: nothing is said in it */}
      <video ref={video} src={address} playsInline onEnded={end} className="size-full object-contain" />
      <button
        type="button"
        onClick={end}
        className="absolute top-[calc(env(safe-area-inset-top)+0.75rem)] right-3 flex min-h-11 items-center rounded-full bg-black/35 pr-2 pl-4 font-semibold text-sm text-white"
      >
        {say(texts.skipVideo)}
        <ChevronIcon className="text-base" />
      </button>
    </div>
  );
}
