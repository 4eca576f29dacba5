/** Rounds up to 1, 2 or 5 times a power of ten. */
function niceAxisStep(value: number): number {
  if (value <= 0) return 1;
  const [digits = 1, exponent = 0] = value.toExponential().split("e").map(Number);
  return (digits <= 1 ? 1 : digits <= 2 ? 2 : digits <= 5 ? 5 : 10) * 10 ** exponent;
}

/** The maximum of an axis with four steps. 40 if there are no reviews. */
export function dailyReviewAxisMax(largestCount: number): number {
  return largestCount > 0 ? 4 * niceAxisStep(largestCount / 4) : 40;
}
