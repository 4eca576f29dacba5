import * as v from "valibot";

/** Kinds of values that several endpoints send. In a query every number arrives as text. */

export const wholeNumber = v.pipe(
  v.union([v.number(), v.pipe(v.string(), v.trim(), v.regex(/^[+-]?\d+$/), v.transform(Number))]),
  v.safeInteger(),
);

/** A request that arrives twice has one effect. */
export const requestId = v.pipe(v.string(), v.minLength(8), v.maxLength(64));

export const id = v.pipe(wholeNumber, v.minValue(1));

/** The page of a long list, counted from 1, and how much is on it: `{ ...paged(20), keyword: … }`. */
export const paged = (size: number) => ({
  page: v.optional(v.pipe(wholeNumber, v.minValue(1)), 1),
  size: v.optional(v.pipe(wholeNumber, v.minValue(1), v.maxValue(100)), size),
});

/** Texts by language. Anything else that stands there is as good as nothing. */
export const textsByLanguage = v.optional(
  v.pipe(
    v.unknown(),
    v.transform(
      (value): Readonly<Record<string, string>> =>
        value instanceof Object && !Array.isArray(value)
          ? Object.fromEntries(
              Object.entries(value).map(([language, said]) => [language, String(said ?? "")]),
            )
          : {},
    ),
  ),
  {},
);
