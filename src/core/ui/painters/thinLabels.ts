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

/** From left to right, as many labels as stand side by side without touching. */
export function thinLabels(labels: readonly AxisLabel[]): AxisLabel[] {
  const kept: AxisLabel[] = [];
  for (const label of labels) {
    const touchesLast = () => {
      const last = kept.at(-1);
      return !!last && label.x - halfWidth(label) < last.x + halfWidth(last) + gap;
    };
    if (label.isFixed) while (touchesLast() && !kept.at(-1)!.isFixed) kept.pop();
    if (!touchesLast()) kept.push(label);
  }
  return kept;
}
