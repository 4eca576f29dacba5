/**
 * Plays a file to its end, or until the signal stops it. It fails where the file cannot be played or does not go on, and
 * where the phone wants silence: `isHushed` tells.
 */
export type PlaySound = (file: Blob, signal: AbortSignal) => Promise<void>;

const longestPauseMs = 10_000;

class Interruption extends Error {}

export const playSound: PlaySound = async (file, signal) => {
  if (signal.aborted) return;
  const url = URL.createObjectURL(file);
  const audio = new Audio(url);
  let watch: ReturnType<typeof setTimeout> | undefined;
  try {
    await new Promise<void>((resolve, reject) => {
      const expectProgress = () => {
        clearTimeout(watch);
        watch = setTimeout(() => reject(new Error("The sound does not go on")), longestPauseMs);
      };
      signal.addEventListener("abort", () => resolve(), { once: true });
      audio.addEventListener("timeupdate", expectProgress);
      audio.addEventListener("ended", () => resolve());
      audio.addEventListener(
        "pause",
        () => audio.ended || reject(new Interruption("Something else is heard")),
      );
      audio.addEventListener("error", () => reject(new Error("The sound cannot be played")));
      expectProgress();
      audio.play().catch(reject);
    });
  } finally {
    clearTimeout(watch);
    audio.pause();
    URL.revokeObjectURL(url);
  }
};

/** The phone wants silence: a call came in, the headphones are out, or nobody has touched the page yet. */
export const isHushed = (error: unknown): boolean =>
  error instanceof Interruption || (error instanceof DOMException && error.name === "NotAllowedError");
