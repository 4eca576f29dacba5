import { textWidth } from "./textWidth";

export interface AxisLabel {
  readonly x: number;
  readonly text: string;
  /** Others make room for it. */
  readonly isFixed?: boolean;
  readonly isStrong?: boolean;
}

export const labelSize = 10;
const gap = 6;

const halfWidth = ({ text }: AxisLabel) => textWidth(text, labelSize) / 2;

/**
 * From left to right, as many labels as stand side by side without touching, all of them within the frame. None lies across
 * `cut`, where a frame that scrolls is cut off at first.
 */
export function thinLabels(labels: readonly AxisLabel[], frameWidth: number, cut = 0): AxisLabel[] {
  const kept: AxisLabel[] = [];
  for (const wanted of labels) {
    const half = halfWidth(wanted);
    const [from, to] = wanted.x < cut ? [0, cut] : [cut, frameWidth];
    const label = { ...wanted, x: Math.max(Math.min(wanted.x, to - half), from + half) };
    const touchesLast = () => {
      const last = kept.at(-1);
      return !!last && label.x - halfWidth(label) < last.x + halfWidth(last) + gap;
    };
    if (label.isFixed) while (touchesLast() && !kept.at(-1)!.isFixed) kept.pop();
    if (!touchesLast()) kept.push(label);
  }
  return kept;
}
