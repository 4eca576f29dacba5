import { useEffect, useRef } from "react";
import type { Text } from "../../../core/text/Text";
import { classes } from "../../../core/ui/classes";
import { useText } from "../../../core/ui/useText";
import { prefersReducedMotion } from "../../../platform/prefersReducedMotion";
import { texts } from "../texts";
import type { GameMatchOutcome } from "./gameOutcome";
import "./result.css";

interface Look {
  readonly emoji: string;
  readonly title: Text;
  /** The gradient of the title, from left to right. */
  readonly colours: string;
  readonly glow: string;
  /** The keyframes of the emoji's entrance. */
  readonly entrance: readonly [
    at: number,
    scale: number,
    degrees: number,
    down: number,
    more?: { opacity: number; filter?: string },
  ][];
  readonly easing: string;
  /** How often the entrance plays, by default once. After five seconds it would need a stop button (WCAG). */
  readonly times?: number;
}

const softEnd = "cubic-bezier(0.215, 0.61, 0.355, 1)";

const looks: Record<GameMatchOutcome, Look> = {
  victory: {
    emoji: "🏆",
    title: texts.victory,
    colours: "from-[#059669] via-[#14b8a6] to-[#0ea5e9]",
    glow: "rgb(110 231 183 / 0.6)",
    entrance: [
      [0, 0.3, 0, -60, { opacity: 0 }],
      [0.6, 1.18, 0, 8],
      [1, 1, 0, 0],
    ],
    easing: "cubic-bezier(0.175, 0.885, 0.32, 1.275)",
  },
  left: {
    emoji: "👋",
    title: texts.theyLeft,
    colours: "from-[#4f46e5] to-[#0ea5e9]",
    glow: "rgb(199 210 254 / 0.6)",
    entrance: [
      [0, 0.6, 0, 0, { opacity: 0 }],
      [0.4, 1.1, 14, 0],
      [0.7, 1, -10, 0],
      [1, 1, 0, 0],
    ],
    easing: softEnd,
  },
  draw: {
    emoji: "⚡️",
    title: texts.draw,
    colours: "from-[#f59e0b] via-[#f97316] to-[#4f46e5]",
    glow: "rgb(253 230 138 / 0.6)",
    entrance: [
      [0, 0.6, 0, 0, { opacity: 0, filter: "blur(8px)" }],
      [0.4, 1.15, -6, 0],
      [0.65, 0.95, 5, 0],
      [0.85, 1.05, -2, 0],
      [1, 1, 0, 0],
    ],
    easing: softEnd,
  },
  defeat: {
    emoji: "💔",
    title: texts.defeat,
    colours: "from-[#f43f5e] to-[#db2777]",
    glow: "rgb(254 205 211 / 0.5)",
    entrance: [
      [0, 1.2, 0, -40, { opacity: 0 }],
      [0.45, 1, 0, 6],
      [0.6, 1, -8, 4.4],
      [0.75, 1, 6, 2.7],
      [0.9, 1, -3, 1.1],
      [1, 1, 0, 0],
    ],
    easing: softEnd,
    times: 2,
  },
};

const entranceMs = 900;

interface GameResultBannerProps {
  outcome: GameMatchOutcome;
  /** The players were a team. */
  isTeam: boolean;
  comment: Text;
}

export function GameResultBanner({ outcome, isTeam, comment }: GameResultBannerProps) {
  const say = useText();
  const { emoji, title, colours, glow } = looks[outcome];
  const hasPassed = isTeam && outcome === "victory";
  return (
    <section
      role="status"
      className="relative isolate flex h-47 shrink-0 flex-col items-center justify-center text-center"
    >
      <span aria-hidden className="absolute inset-0 -z-10 flex items-center justify-center">
        {outcome === "victory" && <span className="victory-rays absolute size-80" />}
        {outcome === "draw" &&
          ["#f59e0b", "#6366f1"].map((colour, index) => (
            <span
              key={colour}
              className="draw-ring absolute size-47 rounded-full border-2"
              style={{ borderColor: colour, animationDelay: `${-600 * index}ms` }}
            />
          ))}
        <span
          className="result-glow absolute inset-y-0 w-56"
          style={{ backgroundImage: `radial-gradient(closest-side, ${glow}, transparent)` }}
        />
      </span>
      <Emoji key={outcome} {...looks[outcome]}>
        {emoji}
      </Emoji>
      <h2
        className={classes(
          "mt-0.5 bg-linear-to-r bg-clip-text px-1 font-black text-[1.875rem] text-transparent leading-tight tracking-tight",
          colours,
        )}
      >
        {say(hasPassed ? texts.passed : isTeam ? texts.failed : title)}
      </h2>
      <p className="mt-0.5 text-balance px-4 font-semibold text-muted text-sm">{say(comment)}</p>
    </section>
  );
}

function Emoji({ entrance, easing, times = 1, children }: Look & { children: string }) {
  const element = useRef<HTMLSpanElement>(null);
  // CSS applies an easing to each keyframe. Here, one curve covers all of them.
  useEffect(() => {
    if (prefersReducedMotion()) return undefined;
    const frames = entrance.map(([offset, scale, degrees, down, more]) => ({
      offset,
      transform: `translateY(${down}px) rotate(${degrees}deg) scale(${scale})`,
      opacity: 1,
      ...more,
    }));
    const animation = element.current!.animate(frames, { duration: entranceMs, easing, iterations: times });
    return () => animation.cancel();
  }, [entrance, easing, times]);
  return (
    <span
      ref={element}
      aria-hidden
      className="inline-block h-16 text-[3.75rem] leading-16 drop-shadow-[0_2px_8px_rgb(0_0_0/0.25)]"
    >
      {children}
    </span>
  );
}
