/** The area of a chart inside its frame. */
export interface Plot {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  /** The x coordinate for a share of the width, from the left. */
  x(share: number): number;
  /** The y coordinate for a share of the height, from below. */
  y(share: number): number;
}

interface Insets {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export function plotOf(frame: { width: number; height: number }, insets: Insets): Plot {
  const { left, top } = insets;
  const right = Math.max(frame.width - insets.right, left);
  const bottom = frame.height - insets.bottom;
  return {
    left,
    top,
    right,
    bottom,
    x: (share) => left + (right - left) * share,
    y: (share) => bottom - (bottom - top) * share,
  };
}

/** `part / whole`, limited to the range from 0 to 1. 0 if `whole` is 0. */
export function shareOf(part: number, whole: number): number {
  return whole > 0 ? Math.min(Math.max(part / whole, 0), 1) : 0;
}
