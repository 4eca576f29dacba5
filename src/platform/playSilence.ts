import { playSound } from "./playSound";
import { silence } from "./silence";

/** A pause that also ends while the screen is off: there the browser holds timers back, but no sounds. */
export const playSilence = (milliseconds: number, signal: AbortSignal): Promise<void> =>
  playSound(silence(milliseconds), signal);
