import { useEffect, useRef } from "react";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import { StartupTrace } from "../../core/StartupTrace";
import { useText } from "../../core/ui/useText";
import { texts } from "./texts";
import film from "./welcome.mp4";
import "./WelcomeVideo.css";

/** If the app's script, which is smaller than the film, took longer than this, the network is too slow. */
const slowMs = 400;
/** How long the start page waits for the film. */
const timeoutMs = 1500;

/** Whether to show the film. Learners who prefer reduced motion or have a slow network do not see it. */
export const isVideoWelcome = () =>
  !window.matchMedia("(prefers-reduced-motion: reduce)").matches &&
  performance.getEntriesByName(import.meta.url).every(({ duration }) => duration < slowMs);

/** Loads the whole film first, because Safari plays no video from servers without range requests. */
async function fetchFilm(signal: AbortSignal): Promise<Blob> {
  const response = await fetch(film, { signal });
  if (!response.ok) throw new Error(`The film could not be loaded: ${response.status}`);
  return new Blob([await response.arrayBuffer()], { type: "video/mp4" });
}

export type FilmState = "awaited" | "playing" | "over";

interface WelcomeVideoProps {
  state: FilmState;
  onChange: (state: FilmState) => void;
}

/**
 * A short film before the start page. If it loads too slowly, it is skipped: it must not cover a page that
 * the learner is already reading.
 */
export function WelcomeVideo({ state, onChange }: WelcomeVideoProps) {
  const say = useText();
  const video = useRef<HTMLVideoElement>(null);

  useEffect(() => {
    const signal = AbortSignal.timeout(timeoutMs);
    const timeout = new Promise((_, reject) => signal.addEventListener("abort", reject));
    let address = "";
    const begin = async () => {
      const content = await StartupTrace.measure("splash.video.initialize", () => fetchFilm(signal), {
        detail: film,
      });
      address = URL.createObjectURL(content);
      video.current!.src = address;
      await video.current!.play();
      signal.throwIfAborted();
      StartupTrace.markOnce("splash.video.playing");
      onChange("playing");
    };
    Promise.race([begin(), timeout]).catch(() => {
      video.current?.pause();
      StartupTrace.markOnce("splash.video.failed", "回退为直接展示启动页");
      onChange("over");
    });
    return () => URL.revokeObjectURL(address);
  }, [onChange]);

  const end = () => {
    video.current?.pause();
    StartupTrace.markOnce("splash.video.finished");
    onChange("over");
  };
  return (
    <div className="welcome-video" data-open={state === "playing" || undefined} inert={state !== "playing"}>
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
