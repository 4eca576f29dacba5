/** The layout of the fan menu, in pixels. */

interface Point {
  /** From the middle of the bar's box. */
  x: number;
  /** From the top of the bar's box. */
  y: number;
}

const discRadius = 90;
const entryCircle = 57;
const entryHalf = 22;
/** The height of the bar's box, and the distance from its lower edge to the fan. */
export const boxHeight = 140;
export const fanBottom = 64;
/** The centre of the disc, and the lower edge of the fan. */
const centreY = boxHeight - fanBottom;

/** In radians, clockwise from the right. The entries cover the upper half, from left to right. */
const angleOf = (index: number, count: number) => ((index + 0.5) * Math.PI) / count + Math.PI;

/** The top left corner of an entry within the disc. */
export function fanPosition(index: number, count: number): { left: number; top: number } {
  const angle = angleOf(index, count);
  return {
    left: discRadius + entryCircle * Math.cos(angle) - entryHalf,
    top: discRadius + entryCircle * Math.sin(angle) - entryHalf,
  };
}

/** The position of an entry's label in CSS: outside the disc, next to the icon. */
export function wordPosition(index: number, count: number) {
  const [x, y] = [Math.cos(angleOf(index, count)), Math.sin(angleOf(index, count))];
  const away = discRadius + 8;
  return {
    left: discRadius + away * x,
    top: discRadius + away * y,
    transform: `translate(${50 * x - 50}%, ${50 * y - 50}%)`,
  };
}

export function isInMenuZone({ x, y }: Point): boolean {
  const distance = Math.hypot(x, y - centreY);
  return distance <= 28 || (y <= centreY && distance <= discRadius);
}

/**
 * Returns the entry under the finger, or `undefined` near the centre button and outside the fan. `turn` is
 * the current rotation of the disc, clockwise in radians.
 */
export function entryAt({ x, y }: Point, count: number, turn = 0): number | undefined {
  const distance = Math.hypot(x, y - centreY);
  if (distance < 20 || distance > 95 || y > centreY) return undefined;
  const fromLeft = Math.PI - Math.atan2(centreY - y, x) - turn;
  if (fromLeft < 0 || fromLeft > Math.PI) return undefined;
  return Math.min(Math.floor(fromLeft / (Math.PI / count)), count - 1);
}
