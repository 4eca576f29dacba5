/**
 * Plays a file to its end, or until the signal stops it. It fails where the file cannot be played, where the browser
 * still waits for the learner's first tap, and where something has held the sound up for too long, such as a call.
 */
export type PlaySound = (file: Blob, signal: AbortSignal) => Promise<void>;

const longestPauseMs = 10_000;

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

/** Browsers let a page make no sound before somebody has touched it. */
export const isWaitingForTouch = (error: unknown): boolean =>
  error instanceof DOMException && error.name === "NotAllowedError";
