import type { Clock } from "../../../platform/Clock";

interface CountDown {
  seconds: number;
  clock: Clock;
  /** Called with each number of seconds left, including the first one and 0. */
  onSecond(left: number): void;
}

/**
 * Counts down by the clock, not by ticks: browsers throttle the timers of hidden pages. Returns a function
 * that stops the countdown.
 */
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
