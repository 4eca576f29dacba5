import type { JsonMap } from "./JsonForm";

/** By key, what makes of a value out of a package one that its reader takes. */
export type Cleaners = Readonly<Record<string, (value: unknown) => unknown>>;

/** The object with its values cleaned. What has no cleaner is left to the reader to judge. */
export function cleanJson(json: JsonMap, cleaners: Cleaners): JsonMap {
  const cleaned = { ...json };
  for (const [key, clean] of Object.entries(cleaners)) if (key in json) cleaned[key] = clean(json[key]);
  return cleaned;
}

/** Some programs write numbers as texts. A text that is no number becomes the fallback. */
export const integerOr = (fallback: number | null) => (value: unknown) => {
  if (typeof value !== "string") return value;
  return /^\s*[+-]?\d+\s*$/.test(value) ? Number(value) : fallback;
};
