import { useEffect, useState } from "react";
import { wantsStillness } from "../../../platform/wantsStillness";

const letterMs = 25;
/** Two letters at a time look the same, and cost a phone half. */
const stepMs = 50;

/** Writes a text letter by letter, and begins again with another text. Screen readers get all of it at once. */
export function TypewriterText({ text }: { text: string }) {
  const letters = [...text];
  const [written, setWritten] = useState({ text: "", count: 0 });
  const count = written.text === text ? written.count : 0;
  useEffect(() => {
    const startedAt = performance.now();
    const isStill = wantsStillness();
    // By the clock: a slow phone leaves letters out, and does not fall behind.
    const timer = setInterval(() => {
      const now = isStill ? text.length : Math.floor((performance.now() - startedAt) / letterMs);
      if (now >= text.length) clearInterval(timer);
      setWritten({ text, count: now });
    }, stepMs);
    return () => clearInterval(timer);
  }, [text]);
  return (
    <span className="whitespace-pre-line">
      <span className="sr-only">{text}</span>
      <span aria-hidden>
        {letters.slice(0, count).join("")}
        <span className="-mr-0.5 inline-block h-[1em] w-0.5 animate-[caret_800ms_ease-in-out_infinite_alternate] bg-brand align-text-bottom" />
        {/* What is still to come keeps its place, or the page would grow under the learner's finger. */}
        <span className="invisible">{letters.slice(count).join("")}</span>
      </span>
    </span>
  );
}
