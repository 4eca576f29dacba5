/**
 * Plays a file or a URL to its end, or until the signal aborts. Rejects if the sound cannot be played or
 * stalls, and if it is interrupted or not allowed, which `wasInterrupted` tells.
 */
export type PlaySound = (sound: Blob | string, signal: AbortSignal, options?: PlayOptions) => Promise<void>;

export interface PlayOptions {
  /** The start position in seconds. */
  readonly from?: number;
  readonly onPlace?: (place: SoundPlace) => void;
}

/** The position in a sound and its length, in seconds. */
export interface SoundPlace {
  readonly at: number;
  readonly length: number;
}

const stallTimeoutMs = 10_000;

class Interruption extends Error {}

/** Shared by all calls: some browsers only allow an element to play after a tap, and this one has had it. */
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
  // A key of the headphones resumes any sound that is still loaded, even on the next card.
  signal.addEventListener("abort", () => latest === own && unloadSound(audio), { once: true });
  let stallTimer: ReturnType<typeof setTimeout> | undefined;
  try {
    await new Promise<void>((resolve, reject) => {
      const on = (event: string, listen: () => void) =>
        audio.addEventListener(event, listen, { signal: own.signal });
      const expectProgress = () => {
        clearTimeout(stallTimer);
        stallTimer = setTimeout(() => reject(new Error("The sound has stalled")), stallTimeoutMs);
      };
      // `timeupdate` fires four times a second, which is too seldom to highlight words.
      const follow = () => {
        if (own.signal.aborted || audio.paused) return;
        onPlace?.({ at: audio.currentTime, length: audio.duration });
        requestAnimationFrame(follow);
      };
      const interrupt = () => reject(new Interruption("The sound was interrupted"));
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
    clearTimeout(stallTimer);
    own.abort();
    if (latest === own) audio.pause();
    if (sound !== url) URL.revokeObjectURL(url);
  }
};

/** Stops a sound for good. After `pause` alone, the browser can resume it without the page. */
export function unloadSound(audio: HTMLMediaElement) {
  audio.pause();
  audio.removeAttribute("src");
  audio.load();
}

/**
 * Whether a sound was interrupted or not allowed: another sound has started, a call came in, the headphones
 * were unplugged, or the learner has not touched the page yet.
 */
export const wasInterrupted = (error: unknown): boolean =>
  error instanceof Interruption || (error instanceof DOMException && error.name === "NotAllowedError");
