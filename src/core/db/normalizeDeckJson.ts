import type { JsonMap } from "../text/JsonForm";

function integerIn(text: string): number | undefined {
  return /^\s*[+-]?\d+\s*$/.test(text) ? Number(text) : undefined;
}

/** Only a text is read anew; the deck's own reader judges everything else. */
const integerOr = (fallback: number | null) => (value: unknown) =>
  typeof value === "string" ? (integerIn(value) ?? fallback) : value;

const flag = (value: unknown) => (typeof value === "number" ? value === 1 : value);

const integers = (value: unknown) =>
  Array.isArray(value)
    ? value.map((item) => {
        if (typeof item === "string") return integerIn(item) ?? 0;
        return typeof item === "number" ? Math.trunc(item) : 0;
      })
    : value;

const cleaners: Readonly<Record<string, (value: unknown) => unknown>> = {
  id: integerOr(0),
  mod: integerOr(0),
  usn: integerOr(-1),
  dyn: integerOr(0),
  extendNew: integerOr(10),
  extendRev: integerOr(10),
  conf: integerOr(1),
  order: integerOr(null),
  limit: integerOr(null),
  md: flag,
  collapsed: flag,
  browserCollapsed: flag,
  newToday: integers,
  revToday: integers,
  lrnToday: integers,
  timeToday: integers,
};

/** A deck object out of a package, where numbers may be texts and flags 0 or 1, as `ankiDeckJson` reads it. */
export function normalizeDeckJson(json: JsonMap): JsonMap {
  const cleaned = { ...json };
  for (const [key, clean] of Object.entries(cleaners)) if (key in json) cleaned[key] = clean(json[key]);
  return cleaned;
}
