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

/** The minimum distance of a drag, in CSS pixels. For a quick flick, a few pixels are enough. */
export const swipeDistance = { x: 60, y: 50 } as const;
const flickSpeed = 220;
const flickDistance = 5;

export interface Swipe {
  dx: number;
  dy: number;
  /** Pixels per second. */
  vx: number;
  vy: number;
}

/** The direction in which a released card flies off, or `undefined` if it returns to its place. */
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
