import { useEffect, useRef, useState } from "react";
import TimerIcon from "~icons/material-symbols/timer-outline-rounded";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { texts } from "./texts";

interface ThinkingTimeProps {
  /** Milliseconds since the card was shown. */
  elapsedMs: () => number;
}

/** Polls `read` until it returns `last`. Renders only when the value changes. */
function useTicking<Value>(read: () => Value, isStopped = false, last?: Value): Value {
  const [value, setValue] = useState(read);
  const isOver = isStopped || value === last;
  useEffect(() => {
    if (isOver) return;
    const tick = setInterval(() => setValue(read), 250);
    return () => clearInterval(tick);
  }, [read, isOver]);
  return value;
}

const moods = [
  { untilMs: 2000, face: "😊", colour: "#22c55e" },
  { untilMs: 5000, face: "🧐", colour: "#f59e0b" },
  { untilMs: Number.POSITIVE_INFINITY, face: "🫣", colour: "#ef4444" },
] as const;

const moodAfter = (elapsedMs: number) => moods.find(({ untilMs }) => elapsedMs < untilMs) ?? moods[2];

const turnMs = 10_000;
/** After so many turns, the learner has put the phone down, and the animation stops. */
const turns = 6;

/** A face that looks more doubtful with time, in a ring that fills every ten seconds, for a minute. */
export function ThinkingTimer({ elapsedMs }: ThinkingTimeProps) {
  const [start] = useState(elapsedMs);
  const { face, colour } = useTicking(() => moodAfter(elapsedMs()), false, moods[2]);
  // Each half of the ring rotates into view behind a clipping element, so that only `transform` is animated.
  const half = (side: "right" | "left") => (
    <span className="absolute inset-y-0 w-1/2 overflow-hidden" style={{ [side]: 0 }}>
      <span
        className="absolute inset-y-0 w-[200%] rounded-full border-4 border-transparent"
        style={{
          [side]: 0,
          ...(side === "right"
            ? { borderTopColor: colour, borderRightColor: colour }
            : { borderBottomColor: colour, borderLeftColor: colour }),
          // The full ring, which is shown after the animation, or without it if motion is reduced.
          transform: "rotate(45deg)",
          animation: `thinking-${side} ${turnMs}ms linear ${-start}ms ${turns}`,
        }}
      />
    </span>
  );
  return (
    <span aria-hidden className="relative flex size-full items-center justify-center text-2xl">
      <span className="absolute inset-0 rounded-full border-4 border-raised" />
      {half("right")}
      {half("left")}
      {face}
    </span>
  );
}

interface ReviewCountdownProps extends ThinkingTimeProps {
  seconds: number;
  onEnd: () => void;
}

/** The rest of the time that the learner allows for each card. */
export function ReviewCountdown({ elapsedMs, seconds, onEnd }: ReviewCountdownProps) {
  const say = useText();
  const secondsLeft = useTicking(() => Math.max(0, Math.ceil(seconds - elapsedMs() / 1000)));
  const end = useRef(onEnd);
  end.current = onEnd;
  useEffect(() => {
    if (secondsLeft === 0) end.current();
  }, [secondsLeft]);
  return (
    <span
      role="timer"
      aria-label={say(texts.secondsLeft(secondsLeft))}
      className={classes("inline-flex items-center gap-1", secondsLeft <= 3 && "text-danger")}
    >
      <TimerIcon className="@max-[19rem]:hidden text-base" />
      {secondsLeft}s
    </span>
  );
}

/** The elapsed seconds, which some decks' options show. */
export function ThinkingSeconds({ elapsedMs, isStopped }: ThinkingTimeProps & { isStopped: boolean }) {
  const say = useText();
  const seconds = useTicking(() => Math.floor(elapsedMs() / 1000), isStopped);
  return (
    <span
      role="timer"
      aria-label={say(texts.secondsThinking(seconds))}
      className="inline-flex items-center gap-1 tabular-nums"
    >
      <TimerIcon className="@max-[19rem]:hidden text-base" />
      {seconds}s
    </span>
  );
}
