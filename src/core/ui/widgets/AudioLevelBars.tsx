import { type CSSProperties, useEffect, useRef } from "react";

interface AudioLevelBarsProps {
  /** True while sound plays or is recorded. */
  isMoving: boolean;
  /** The part that has been played, from 0 to 1. */
  progress: number;
  /** The volume of the microphone. The bars grow with it. */
  level?: () => number;
}

const count = 28;
/** Uneven heights, but always the same. */
const levels = Array.from({ length: count }, (_, index) => 0.35 + 0.65 * Math.abs(Math.sin(index * 1.7)));

/** Animated bars that stand for sound. */
export function AudioLevelBars({ isMoving, progress, level }: AudioLevelBarsProps) {
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!level || !isMoving) return;
    let frame = 0;
    let height = 0;
    const follow = () => {
      // Rises at once and falls slowly, like a level meter.
      height = Math.max(Math.sqrt(level()), height * 0.92);
      row.current?.style.setProperty("--loudness", String(0.3 + 0.7 * Math.min(1, height * 1.5)));
      frame = requestAnimationFrame(follow);
    };
    frame = requestAnimationFrame(follow);
    return () => cancelAnimationFrame(frame);
  }, [level, isMoving]);

  return (
    <div ref={row} aria-hidden className="flex h-12 items-center justify-center gap-[3px] text-brand">
      {levels.map((height, index) => {
        const part = index / count;
        const opacity = part <= progress ? 1 : part < 0.33 ? 0.4 : part < 0.66 ? 0.7 : 1;
        return (
          <span
            key={index}
            className="w-[3.5px] rounded-full bg-current"
            style={
              {
                height: Math.min(Math.max(height * 40, 6), 48),
                opacity: progress > 0 && part > progress ? 0.35 : opacity,
                scale: `1 ${level ? "var(--loudness, 0.3)" : "1"}`,
                animation: isMoving
                  ? `level-bar 900ms ${-index * 43}ms ease-in-out infinite alternate`
                  : undefined,
              } as CSSProperties
            }
          />
        );
      })}
    </div>
  );
}
