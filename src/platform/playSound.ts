/**
 * Plays a file, or what lies at an address, to its end, or until the signal stops it. It fails where the sound cannot be
 * played or does not go on, and where the phone wants silence: `isHushed` tells.
 */
export type PlaySound = (sound: Blob | string, signal: AbortSignal) => Promise<void>;

const longestPauseMs = 10_000;

class Interruption extends Error {}

/** One for all sounds: where each needs a tap to begin with, as inside other apps, this one has had it. */
let player: HTMLAudioElement | undefined;
let latest: AbortController | undefined;

export const playSound: PlaySound = async (sound, signal) => {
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
      const interrupt = () => reject(new Interruption("Something else is heard"));
      own.signal.addEventListener("abort", interrupt);
      signal.addEventListener("abort", () => resolve(), { signal: own.signal });
      on("timeupdate", expectProgress);
      on("ended", resolve);
      on("pause", () => audio.paused && !audio.ended && interrupt());
      on("error", () => reject(new Error("The sound cannot be played")));
      expectProgress();
      audio.src = url;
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
