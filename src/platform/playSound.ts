/**
 * Plays a file, or what lies at an address, to its end, or until the signal stops it. It fails where the sound cannot be
 * played or does not go on, and where the phone wants silence: `isHushed` tells.
 */
export type PlaySound = (sound: Blob | string, signal: AbortSignal, options?: PlayOptions) => Promise<void>;

export interface PlayOptions {
  /** Where to begin, in seconds. */
  readonly from?: number;
  readonly onPlace?: (place: SoundPlace) => void;
}

/** How far a sound is, in seconds. */
export interface SoundPlace {
  readonly at: number;
  readonly length: number;
}

const longestPauseMs = 10_000;

class Interruption extends Error {}

/** One for all sounds: where each needs a tap to begin with, as inside other apps, this one has had it. */
let player: HTMLAudioElement | undefined;
let latest: AbortController | undefined;

export const playSound: PlaySound = async (sound, signal, { from = 0, onPlace } = {}) => {
  if (signal.aborted) return;
  latest?.abort();
  const own = new AbortController();
  latest = own;
  player ??= new Audio();
  const audio = player;
  const url = typeof sound === "string" ? sound : URL.createObjectURL(sound);
  let watch: ReturnType<typeof setTimeout> | undefined;
  try {
    await new Promise<void>((resolve, reject) => {
      const on = (event: string, listen: () => void) =>
        audio.addEventListener(event, listen, { signal: own.signal });
      const expectProgress = () => {
        clearTimeout(watch);
        watch = setTimeout(() => reject(new Error("The sound does not go on")), longestPauseMs);
      };
      // The element itself tells four times a second, which is too seldom for a word.
      const follow = () => {
        if (own.signal.aborted || audio.paused) return;
        onPlace?.({ at: audio.currentTime, length: audio.duration });
        requestAnimationFrame(follow);
      };
      const interrupt = () => reject(new Interruption("Something else is heard"));
      own.signal.addEventListener("abort", interrupt);
      signal.addEventListener("abort", () => resolve(), { signal: own.signal });
      on("timeupdate", expectProgress);
      if (onPlace) on("playing", follow);
      on("ended", resolve);
      on("pause", () => audio.paused && !audio.ended && interrupt());
      on("error", () => reject(new Error("The sound cannot be played")));
      expectProgress();
      audio.src = url;
      if (from > 0) audio.currentTime = from;
      audio.play().catch(reject);
    });
  } finally {
    clearTimeout(watch);
    own.abort();
    if (latest === own) audio.pause();
    if (sound !== url) URL.revokeObjectURL(url);
  }
};

/** The phone wants silence: a call came in, the headphones are out, or nobody has touched the page yet. */
export const isHushed = (error: unknown): boolean =>
  error instanceof Interruption || (error instanceof DOMException && error.name === "NotAllowedError");
