import { type Cleaners, cleanJson, integerOr } from "../text/cleanJson";
import type { JsonMap } from "../text/JsonCodec";

const flag = (value: unknown) => (typeof value === "number" ? value === 1 : value);

const integers = (value: unknown) =>
  Array.isArray(value)
    ? value.map(integerOr(0)).map((item) => (typeof item === "number" ? Math.trunc(item) : 0))
    : value;

const cleaners: Cleaners = {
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

/** Converts the deck object of a package for `ankiDeckJson`: numbers may be texts, and booleans 0 or 1. */
export function normalizeDeckJson(json: JsonMap): JsonMap {
  return cleanJson(json, cleaners);
}
