/** The next number at or above it that is 1, 2 or 5 with noughts. */
function niceAxisStep(value: number): number {
  if (value <= 0) return 1;
  const [digits = 1, exponent = 0] = value.toExponential().split("e").map(Number);
  return (digits <= 1 ? 1 : digits <= 2 ? 2 : digits <= 5 ? 5 : 10) * 10 ** exponent;
}

/** The top of an axis with four steps. Without reviews it has a usual one. */
export function dailyReviewAxisMax(largestCount: number): number {
  return largestCount > 0 ? 4 * niceAxisStep(largestCount / 4) : 40;
}
