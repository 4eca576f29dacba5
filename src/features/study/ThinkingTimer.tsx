import { useEffect, useState } from "react";

interface ThinkingTimerProps {
  /** Milliseconds since the card came up. */
  elapsedMs: () => number;
}

const moods = [
  { untilMs: 2000, face: "😊", colour: "#22c55e" },
  { untilMs: 5000, face: "🧐", colour: "#f59e0b" },
  { untilMs: Number.POSITIVE_INFINITY, face: "🫣", colour: "#ef4444" },
] as const;

export const thinkingMood = (elapsedMs: number) =>
  moods.find(({ untilMs }) => elapsedMs < untilMs) ?? moods[2];

const turnMs = 10_000;

/** A face that grows doubtful, in a ring that fills every ten seconds. */
export function ThinkingTimer({ elapsedMs }: ThinkingTimerProps) {
  const [start] = useState(elapsedMs);
  const [mood, setMood] = useState(() => thinkingMood(elapsedMs()));
  useEffect(() => {
    const tick = setInterval(() => setMood(thinkingMood(elapsedMs())), 250);
    return () => clearInterval(tick);
  }, [elapsedMs]);
  const { face, colour } = mood;
  // Each half of the ring turns into view behind its own window, so that only transforms move.
  const half = (side: "right" | "left") => (
    <span className="absolute inset-y-0 w-1/2 overflow-hidden" style={{ [side]: 0 }}>
      <span
        className="absolute inset-y-0 w-[200%] rounded-full border-4 border-transparent"
        style={{
          [side]: 0,
          ...(side === "right"
            ? { borderTopColor: colour, borderRightColor: colour }
            : { borderBottomColor: colour, borderLeftColor: colour }),
          animation: `thinking-${side} ${turnMs}ms linear ${-(start % turnMs)}ms infinite`,
        }}
      />
    </span>
  );
  return (
    <span aria-hidden className="relative flex size-17 items-center justify-center text-2xl">
      <span className="absolute inset-0 rounded-full border-4 border-raised" />
      {half("right")}
      {half("left")}
      {face}
    </span>
  );
}
