import { useLayoutEffect, useRef, useState } from "react";

const lastStep = 3;

/** Whether all down to this one is seen without scrolling, with the margin that it keeps. */
function isSeenWhole(scroller: HTMLElement, last: HTMLElement): boolean {
  const margin = Number.parseFloat(getComputedStyle(last).scrollMarginBottom);
  const end = last.offsetTop + last.offsetHeight + margin - scroller.offsetTop;
  return Math.min(end, scroller.scrollHeight) <= scroller.clientHeight;
}

/**
 * An answer should not push its question out of sight. `step` says what makes room for both: from 1 on, the tiles are lower;
 * from 2 on, options that say nothing any more are left out, and at 3 the wrong ones, too. `lastRight` is the place of the
 * last right option among the tiles, and below 0 while it is unknown.
 */
export function useRoomForAnswer(lastRight: number) {
  const scroller = useRef<HTMLDivElement>(null);
  const tiles = useRef<HTMLDivElement>(null);
  const [step, setStep] = useState(0);
  useLayoutEffect(() => {
    const answer = tiles.current!.children[lastRight] as HTMLElement | undefined;
    if (!answer) setStep(0);
    else if (step < lastStep && !isSeenWhole(scroller.current!, answer)) setStep(step + 1);
  }, [lastRight, step]);
  return { scroller, tiles, step };
}
