interface Pace {
  /** The minimum time between two calls. */
  readonly ms: number;
  readonly now: () => number;
}

/** Throttles `show`: the first value at once, then at most one per `ms`, and always the latest. */
export function throttle<Value>(show: (value: Value) => void, { ms, now }: Pace) {
  let shownAt = Number.NEGATIVE_INFINITY;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const stop = () => {
    clearTimeout(waiting);
    waiting = undefined;
  };
  const showNow = (value: Value) => {
    stop();
    shownAt = now();
    show(value);
  };
  return {
    next(value: Value) {
      const rest = shownAt + ms - now();
      if (rest <= 0) return showNow(value);
      stop();
      waiting = setTimeout(() => showNow(value), rest);
    },
    /** Also cancels a value that still waits. */
    stop,
  };
}
