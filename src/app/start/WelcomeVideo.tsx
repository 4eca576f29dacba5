import { useEffect, useRef } from "react";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import { StartupTrace } from "../../core/StartupTrace";
import { useText } from "../../core/ui/useText";
import { texts } from "./texts";
import film from "./welcome.mp4";
import "./WelcomeVideo.css";

/** By then the page below has come in. */
const enteredMs = 900;
/** Later than that, somebody has begun to read the page that stands there meanwhile. */
const patienceMs = 2500;

/** Whole, since Safari plays nothing that comes from a server without knowledge of parts. */
async function fetchFilm(signal: AbortSignal): Promise<Blob> {
  const answer = await fetch(film, { signal, priority: "low" });
  if (!answer.ok) throw new Error(`No film: ${answer.status}`);
  return new Blob([await answer.arrayBuffer()], { type: "video/mp4" });
}

interface WelcomeVideoProps {
  isPlaying: boolean;
  onPlaying: (isPlaying: boolean) => void;
}

/** A short film opens over the start page once it really plays, and closes at its end. If it is late, it is left out. */
export function WelcomeVideo({ isPlaying, onPlaying }: WelcomeVideoProps) {
  const say = useText();
  const video = useRef<HTMLVideoElement>(null);

  useEffect(() => {
    const waiting = new AbortController();
    const { signal } = waiting;
    let address = "";
    const entered = new Promise((done) => setTimeout(done, enteredMs));
    const begin = async () => {
      const content = await StartupTrace.measure("splash.video.initialize", () => fetchFilm(signal), {
        detail: film,
      });
      await entered;
      signal.throwIfAborted();
      address = URL.createObjectURL(content);
      video.current!.src = address;
      await video.current!.play();
      signal.throwIfAborted();
      StartupTrace.markOnce("splash.video.playing");
      onPlaying(true);
    };
    begin()
      .catch(() => {
        video.current?.pause();
        StartupTrace.markOnce("splash.video.failed", "回退为直接展示启动页");
      })
      .finally(() => waiting.abort());
    setTimeout(() => waiting.abort(), patienceMs);
    // Whoever has touched the page is not interrupted.
    for (const event of ["pointerdown", "keydown"])
      window.addEventListener(event, () => waiting.abort(), { signal });
    return () => {
      waiting.abort();
      URL.revokeObjectURL(address);
    };
  }, [onPlaying]);

  const end = () => {
    video.current?.pause();
    StartupTrace.markOnce("splash.video.finished");
    onPlaying(false);
  };
  return (
    <div className="welcome-video" data-open={isPlaying || undefined} inert={!isPlaying}>
      <video ref={video} muted playsInline onEnded={end} onError={end} aria-hidden />
      <button
        type="button"
        onClick={end}
        className="absolute top-[calc(env(safe-area-inset-top)+0.75rem)] right-3 flex min-h-11 items-center rounded-full bg-[#0b5a41]/75 pr-2 pl-4 font-semibold text-sm text-white"
      >
        {say(texts.skipVideo)}
        <ChevronIcon className="text-base" />
      </button>
    </div>
  );
}
