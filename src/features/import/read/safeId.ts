/** An id in a package. What a number cannot tell exactly, SQLite gives as a bigint. */
export type SourceId = number | bigint;

/** The id that stands for it here, the same one each time. */
export function safeId(id: SourceId): number {
  return typeof id === "number" ? id : Number(BigInt.asUintN(52, id));
}
