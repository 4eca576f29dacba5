import type { Swipe, SwipeDirection } from "./swipeDirection";

const distance = 100;
const speed = 300;

/** The practice card goes only the way that the step asks for, and wants a clear throw. */
export function onboardingDirection(axis: "x" | "y", { dx, dy, vx, vy }: Swipe): SwipeDirection | undefined {
  const [moved, thrown] = axis === "x" ? [dx, vx] : [dy, vy];
  if (moved > distance || thrown > speed) return axis === "x" ? "right" : "down";
  if (moved < -distance || thrown < -speed) return axis === "x" ? "left" : "up";
  return undefined;
}
