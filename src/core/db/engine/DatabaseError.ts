import type { Text } from "../../text/Text";

/** Why the collection refused a statement, as far as the learner can do something about it. */
export type DatabaseTrouble = "full" | "openElsewhere" | "noStorage" | "damaged" | "other";

export class DatabaseError extends Error {
  override name = "DatabaseError";

  constructor(
    message: string,
    readonly trouble: DatabaseTrouble = "other",
  ) {
    super(message);
  }
}

/** What a caller may want to react to, beside saying it. */
export type RefusalReason = "noteGone";

/** Thrown inside a write to take it back and tell the learner why. */
export class Refusal extends Error {
  override name = "Refusal";

  constructor(
    readonly text: Text,
    readonly reason?: RefusalReason,
  ) {
    super(text.en);
  }
}

/** From SQLite's result codes and the browser's errors. */
export function troubleOf(error: unknown): DatabaseTrouble {
  if (error instanceof DatabaseError) return error.trouble;
  const {
    name = "",
    message = "",
    resultCode = 0,
  } = error as {
    name?: string;
    message?: string;
    resultCode?: number;
  };
  const primaryCode = resultCode & 0xff;
  // The private file system has no other word than this for a write that finds no room.
  const isFailedWrite = resultCode === 10;
  if (
    primaryCode === 13 ||
    isFailedWrite ||
    name === "QuotaExceededError" ||
    /quota|disk is full/i.test(message)
  )
    return "full";
  // The last one means a text that is longer than any can be. Only a damaged row says that it has one.
  if ([11, 26, 18].includes(primaryCode)) return "damaged";
  if (name === "NoModificationAllowedError" || name === "InvalidStateError") return "openElsewhere";
  if (/OPFS APIs|getDirectory/i.test(message) || name === "SecurityError") return "noStorage";
  return "other";
}
