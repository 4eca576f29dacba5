export interface Point {
  readonly x: number;
  readonly y: number;
}

/** The index of the nearest point. If two are equally near, the first one. */
export function nearestSpot(spots: readonly Point[], { x, y }: Point): number | undefined {
  let nearest: number | undefined;
  let shortest = Number.POSITIVE_INFINITY;
  spots.forEach((spot, index) => {
    const distance = (spot.x - x) ** 2 + (spot.y - y) ** 2;
    if (distance >= shortest) return;
    shortest = distance;
    nearest = index;
  });
  return nearest;
}
