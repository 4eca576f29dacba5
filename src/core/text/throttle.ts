interface Pace {
  /** The minimum time between two calls. */
  readonly ms: number;
  readonly now: () => number;
}

/** Throttles `show`: the first value at once, then at most one per `ms`, and always the latest. */
export function throttle<Value>(show: (value: Value) => void, { ms, now }: Pace) {
  let shownAt = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = () => {
    clearTimeout(timer);
    timer = undefined;
  };
  const showNow = (value: Value) => {
    stop();
    shownAt = now();
    show(value);
  };
  return {
    next(value: Value) {
      const remainingMs = shownAt + ms - now();
      if (remainingMs <= 0) return showNow(value);
      stop();
      timer = setTimeout(() => showNow(value), remainingMs);
    },
    /** Also cancels a value that still waits. */
    stop,
  };
}
