import * as v from "valibot";

/** Schemas that several endpoints use. In a query, every number is text. */

export const wholeNumber = v.pipe(
  v.union([v.number(), v.pipe(v.string(), v.trim(), v.regex(/^[+-]?\d+$/), v.transform(Number))]),
  v.safeInteger(),
);

/** Idempotency key: a request that arrives twice takes effect once. */
export const requestId = v.pipe(v.string(), v.minLength(8), v.maxLength(64));

export const id = v.pipe(wholeNumber, v.minValue(1));

/** Pagination: the page, counted from 1, and its size. Used as `{ ...paged(20), keyword: … }`. */
export const paged = (size: number) => ({
  page: v.optional(v.pipe(wholeNumber, v.minValue(1)), 1),
  size: v.optional(v.pipe(wholeNumber, v.minValue(1), v.maxValue(100)), size),
});

/** Texts by language. Anything else counts as none. */
export const textsByLanguage = v.optional(
  v.pipe(
    v.unknown(),
    v.transform(
      (value): Readonly<Record<string, string>> =>
        value instanceof Object && !Array.isArray(value)
          ? Object.fromEntries(
              Object.entries(value).map(([language, text]) => [language, String(text ?? "")]),
            )
          : {},
    ),
  ),
  {},
);
