import type { Clock } from "../../../platform/Clock";

interface CountDown {
  seconds: number;
  clock: Clock;
  /** With each new number of seconds left, the first and 0 among them. */
  onSecond(left: number): void;
}

/** By the clock, not by the number of ticks: phones hold up the timers of a page that is not seen. */
export function countDown({ seconds, clock, onSecond }: CountDown): () => void {
  const end = clock.now() + seconds * 1000;
  let timer: ReturnType<typeof setTimeout>;
  const tick = () => {
    const leftMs = Math.max(end - clock.now(), 0);
    const left = Math.ceil(leftMs / 1000);
    if (left > 0) timer = setTimeout(tick, leftMs - (left - 1) * 1000);
    onSecond(left);
  };
  tick();
  return () => clearTimeout(timer);
}
