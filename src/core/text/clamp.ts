/** The number, or the nearer end of the range that it lies outside of. */
export const clamp = (value: number, least: number, most: number): number =>
  Math.min(Math.max(value, least), most);
