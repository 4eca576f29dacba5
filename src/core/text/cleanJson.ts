import type { JsonMap } from "./JsonCodec";

/** For each key, a function that converts a value of an imported package for the JSON reader. */
export type Cleaners = Readonly<Record<string, (value: unknown) => unknown>>;

/** Converts the values of an object. Values without a cleaner stay, and the reader may reject them. */
export function cleanJson(json: JsonMap, cleaners: Cleaners): JsonMap {
  const cleaned = { ...json };
  for (const [key, clean] of Object.entries(cleaners)) if (key in json) cleaned[key] = clean(json[key]);
  return cleaned;
}

/** Some programs write numbers as texts. A text without a number becomes the fallback. */
export const integerOr = (fallback: number | null) => (value: unknown) => {
  if (typeof value !== "string") return value;
  return /^\s*[+-]?\d+\s*$/.test(value) ? Number(value) : fallback;
};
