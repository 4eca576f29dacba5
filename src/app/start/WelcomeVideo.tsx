import { useEffect, useRef } from "react";
import ChevronIcon from "~icons/material-symbols/chevron-right-rounded";
import { StartupTrace } from "../../core/StartupTrace";
import { useText } from "../../core/ui/useText";
import { texts } from "./texts";
import film from "./welcome.mp4";
import "./WelcomeVideo.css";

/** The app itself, which is smaller than the film, takes longer than this on a slow line. */
const slowMs = 400;
/** Longer than this, nobody waits for the start page because of a film. */
const patienceMs = 1500;

/** Nobody is shown a film who wants no motion, or would wait for it. */
export const isVideoWelcome = () =>
  !window.matchMedia("(prefers-reduced-motion: reduce)").matches &&
  performance.getEntriesByName(import.meta.url).every(({ duration }) => duration < slowMs);

/** Whole, since Safari plays nothing that comes from a server without knowledge of parts. */
async function fetchFilm(signal: AbortSignal): Promise<Blob> {
  const answer = await fetch(film, { signal });
  if (!answer.ok) throw new Error(`No film: ${answer.status}`);
  return new Blob([await answer.arrayBuffer()], { type: "video/mp4" });
}

export type FilmState = "awaited" | "playing" | "over";

interface WelcomeVideoProps {
  state: FilmState;
  onChange: (state: FilmState) => void;
}

/** A short film before the start page. Once somebody can read that, no film covers it: one that is late is left out. */
export function WelcomeVideo({ state, onChange }: WelcomeVideoProps) {
  const say = useText();
  const video = useRef<HTMLVideoElement>(null);

  useEffect(() => {
    const signal = AbortSignal.timeout(patienceMs);
    const late = new Promise((_, refuse) => signal.addEventListener("abort", refuse));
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
    Promise.race([begin(), late]).catch(() => {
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
