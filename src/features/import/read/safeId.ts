/** An id in a package. SQLite returns a `bigint` if it is too long for a JavaScript number. */
export type SourceId = number | bigint;

/** Converts a package's id to the one that the collection uses, which is always the same. */
export function safeId(id: SourceId): number {
  return typeof id === "number" ? id : Number(BigInt.asUintN(52, id));
}
