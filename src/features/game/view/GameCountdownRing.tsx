import { ProgressRingPainter } from "../../../core/ui/painters/ProgressRingPainter";
import { useText } from "../../../core/ui/useText";
import { texts } from "../texts";

interface GameCountdownRingProps {
  seconds: number;
  /** The remaining share, from 0 to 1. */
  share: number;
}

const urgentFrom = 5;
const size = 44;

export function GameCountdownRing({ seconds, share }: GameCountdownRingProps) {
  const say = useText();
  const colour = seconds > urgentFrom ? "var(--mine)" : "var(--theirs)";
  return (
    <span role="timer" className="relative flex size-11 shrink-0 items-center justify-center">
      <svg
        aria-hidden
        viewBox={`0 0 ${size} ${size}`}
        className="absolute inset-0 [&_circle]:transition-[stroke-dasharray] [&_circle]:duration-950 [&_circle]:ease-linear"
      >
        <ProgressRingPainter progress={share} size={size} width={4} track="var(--line)" colours={[colour]} />
      </svg>
      <span className="font-extrabold text-xs tabular-nums" style={{ color: colour }}>
        {say(texts.secondsShort(seconds))}
      </span>
    </span>
  );
}
