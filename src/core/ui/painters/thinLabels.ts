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
  const visibleLabels: AxisLabel[] = [];
  for (const candidate of labels) {
    const half = halfWidth(candidate);
    const [from, to] = candidate.x < cut ? [0, cut] : [cut, frameWidth];
    const label = { ...candidate, x: Math.max(Math.min(candidate.x, to - half), from + half) };
    const touchesLast = () => {
      const last = visibleLabels.at(-1);
      return !!last && label.x - halfWidth(label) < last.x + halfWidth(last) + gap;
    };
    if (label.isFixed) while (touchesLast() && !visibleLabels.at(-1)!.isFixed) visibleLabels.pop();
    if (!touchesLast()) visibleLabels.push(label);
  }
  return visibleLabels;
}
