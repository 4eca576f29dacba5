import { playSound } from "./playSound";
import { silence } from "./silence";

/** A pause that also ends while the screen is off: browsers then delay timers, but not sounds. */
export const playSilence = (milliseconds: number, signal: AbortSignal): Promise<void> =>
  playSound(silence(milliseconds), signal);
