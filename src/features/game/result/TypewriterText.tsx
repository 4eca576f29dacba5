import { useEffect, useState } from "react";
import { prefersReducedMotion } from "../../../platform/prefersReducedMotion";

const letterMs = 25;
/** Adding two letters at a time looks the same, and takes half the work. */
const stepMs = 50;

/** Types a text letter by letter. Screen readers get all of it at once. */
export function TypewriterText({ text }: { text: string }) {
  const letters = [...text];
  const [progress, setProgress] = useState({ text: "", count: 0 });
  const count = progress.text === text ? progress.count : 0;
  useEffect(() => {
    const startedAt = performance.now();
    const isStill = prefersReducedMotion();
    // Follows the clock: a slow phone skips letters instead of falling behind.
    const timer = setInterval(() => {
      const next = isStill ? text.length : Math.floor((performance.now() - startedAt) / letterMs);
      if (next >= text.length) clearInterval(timer);
      setProgress({ text, count: next });
    }, stepMs);
    return () => clearInterval(timer);
  }, [text]);
  return (
    <span className="whitespace-pre-line">
      <span className="sr-only">{text}</span>
      <span aria-hidden>
        {letters.slice(0, count).join("")}
        <span className="-mr-0.5 inline-block h-[1em] w-0.5 animate-[caret_800ms_ease-in-out_infinite_alternate] bg-brand align-text-bottom" />
        {/* Reserves the space for the rest. Otherwise the page would grow while the learner taps. */}
        <span className="invisible">{letters.slice(count).join("")}</span>
      </span>
    </span>
  );
}
