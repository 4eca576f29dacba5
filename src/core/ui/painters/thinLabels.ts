import { textWidth } from "./textWidth";

export interface AxisLabel {
  readonly x: number;
  readonly text: string;
  /** Always shown. Labels that would overlap it are removed. */
  readonly isFixed?: boolean;
  readonly isStrong?: boolean;
}

export const labelSize = 10;
const gap = 6;

const halfWidth = ({ text }: AxisLabel) => textWidth(text, labelSize) / 2;

/**
 * Keeps as many labels as fit beside each other, all of them within the frame. None crosses `cut`, the left
 * edge of the part that is visible at first.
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
