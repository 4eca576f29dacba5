import { type RefObject, useEffect, useRef, useState } from "react";
import { classes } from "../../../core/ui/classes";
import type { DailyCardItem } from "../../cards/DailyCardItem";
import { StudyFlipCard } from "../../cards/StudyFlipCard";
import type { Swipe, SwipeDirection } from "../page/swipeDirection";
import { useCardDrag } from "../page/useCardDrag";

interface OnboardingSwipeCardProps {
  item: DailyCardItem;
  isFlipped: boolean;
  onTap: () => void;
  /** The axis along which the card can be swiped away. Without it, the card only flips. */
  axis?: "x" | "y";
  /** The element around everything that shows the progress of a drag. */
  progressIn: RefObject<HTMLElement | null>;
  onThrown: () => void;
}

const exits: Record<SwipeDirection, string> = {
  left: "translateX(-120vw)",
  right: "translateX(120vw)",
  up: "translateY(-120vh)",
  down: "translateY(120vh)",
};

const flightMs = 300;

/** The card for practising the study gestures. Change its `key` to show a new card after a swipe. */
export function OnboardingSwipeCard({
  item,
  isFlipped,
  onTap,
  axis,
  progressIn,
  onThrown,
}: OnboardingSwipeCardProps) {
  const stage = useRef<HTMLDivElement>(null);
  const card = useRef<HTMLDivElement>(null);
  const [thrown, setThrown] = useState<SwipeDirection>();
  useCardDrag(stage, card, {
    enabled: axis !== undefined && !thrown,
    progressIn,
    directionOf: (swipe) => axis && onboardingDirection(axis, swipe),
    onThrow: async (direction) => {
      setThrown(direction);
      return true;
    },
  });
  const report = useRef(onThrown);
  report.current = onThrown;
  useEffect(() => {
    if (!thrown) return;
    const timer = setTimeout(() => report.current(), flightMs);
    return () => clearTimeout(timer);
  }, [thrown]);
  return (
    // The learner has read the text by now. Every drag is for practice, so the card does not scroll.
    <div ref={stage} className={classes("h-full", axis && "touch-none **:touch-none")}>
      <div
        ref={card}
        className="h-full"
        style={thrown && { transform: exits[thrown], transition: `transform ${flightMs}ms ease-out` }}
      >
        <StudyFlipCard item={item} isFlipped={isFlipped} onTap={onTap} />
      </div>
    </div>
  );
}

const distance = 100;
const speed = 300;

/** Accepts only clear swipes along the axis of the step. */
function onboardingDirection(axis: "x" | "y", { dx, dy, vx, vy }: Swipe): SwipeDirection | undefined {
  const [moved, thrown] = axis === "x" ? [dx, vx] : [dy, vy];
  if (moved > distance || thrown > speed) return axis === "x" ? "right" : "down";
  if (moved < -distance || thrown < -speed) return axis === "x" ? "left" : "up";
  return undefined;
}
