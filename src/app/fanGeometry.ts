/** Where the entries of the fan menu lie, and which one is under the finger. */

interface Point {
  /** From the middle of the bar's box. */
  x: number;
  /** From the top of the bar's box. */
  y: number;
}

const discRadius = 90;
const entryCircle = 57;
const entryHalf = 22;
/** Of the bar's box, and how far above its lower edge the fan stands. */
export const boxHeight = 140;
export const fanBottom = 64;
/** The finger is measured from the middle of the disc that is drawn: the fan's lower edge. */
const centreY = boxHeight - fanBottom;

/** Counted from the right, the other way round than a clock. */
const angleOf = (index: number, count: number) => ((index + 0.5) * Math.PI) / count + Math.PI;

/** The top left corner of an entry within the disc; the entries run over its upper half from left to right. */
export function fanPosition(index: number, count: number): { left: number; top: number } {
  const angle = angleOf(index, count);
  return {
    left: discRadius + entryCircle * Math.cos(angle) - entryHalf,
    top: discRadius + entryCircle * Math.sin(angle) - entryHalf,
  };
}

/** Where the word of an entry stands: outside the disc, next to its picture. In the disc, with CSS lengths. */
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
 * The entry that is seen under the finger while the disc is turned by so much, clockwise; none near the centre button,
 * outside the fan or below it.
 */
export function entryAt({ x, y }: Point, count: number, turn = 0): number | undefined {
  const distance = Math.hypot(x, y - centreY);
  if (distance < 20 || distance > 95 || y > centreY) return undefined;
  const fromLeft = Math.PI - Math.atan2(centreY - y, x) - turn;
  if (fromLeft < 0 || fromLeft > Math.PI) return undefined;
  return Math.min(Math.floor(fromLeft / (Math.PI / count)), count - 1);
}
