import { Rating } from "../../schedule/Rating";

export type SwipeDirection = "left" | "right" | "up" | "down";

export const ratingOfSwipe: Record<SwipeDirection, Rating> = {
  left: Rating.again,
  right: Rating.good,
  up: Rating.hard,
  down: Rating.easy,
};

export const swipeOfRating: Record<Rating, SwipeDirection> = {
  [Rating.again]: "left",
  [Rating.hard]: "up",
  [Rating.good]: "right",
  [Rating.easy]: "down",
};

/** How far a card must be dragged, in CSS pixels. A quick flick counts from its first few pixels on. */
export const swipeDistance = { x: 60, y: 50 } as const;
const flickSpeed = 220;
const flickDistance = 5;

export interface Swipe {
  dx: number;
  dy: number;
  /** Pixels a second. */
  vx: number;
  vy: number;
}

/** Which way the card was thrown when the finger left it; none when it should come back. */
export function swipeDirection({ dx, dy, vx, vy }: Swipe): SwipeDirection | undefined {
  const isThrown = (distance: number, speed: number, needed: number) =>
    distance > needed || (speed > flickSpeed && distance > flickDistance);
  if (Math.abs(dy) > Math.abs(dx)) {
    if (isThrown(-dy, -vy, swipeDistance.y)) return "up";
    if (isThrown(dy, vy, swipeDistance.y)) return "down";
  }
  if (isThrown(dx, vx, swipeDistance.x)) return "right";
  if (isThrown(-dx, -vx, swipeDistance.x)) return "left";
  return undefined;
}
