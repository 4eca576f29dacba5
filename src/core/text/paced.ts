interface Pace {
  /** At the least between two calls. */
  readonly ms: number;
  readonly now: () => number;
}

/** Passes on what changes fast, and not each state of it: the first at once, the others in this pace, the last in any case. */
export function paced<Value>(show: (value: Value) => void, { ms, now }: Pace) {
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
    /** Nothing comes any more, nor what still waited. */
    stop,
  };
}
