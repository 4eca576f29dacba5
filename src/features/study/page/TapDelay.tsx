import { useLayoutEffect, useRef } from "react";

/** Catches taps on the buttons beneath it for a moment: nobody can have read so soon what they refer to. */
export function TapDelay({ ms }: { ms: number }) {
  const cover = useRef<HTMLSpanElement>(null);
  useLayoutEffect(() => {
    cover.current?.animate({ visibility: ["visible", "visible"] }, ms);
  }, [ms]);
  return <span ref={cover} aria-hidden className="invisible absolute inset-0" />;
}
