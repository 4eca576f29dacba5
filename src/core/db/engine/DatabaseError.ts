import type { Text } from "../../text/Text";

/** The kinds of database errors that the learner can do something about, and `other`. */
export type DatabaseErrorKind = "full" | "openElsewhere" | "noStorage" | "damaged" | "other";

export class DatabaseError extends Error {
  override name = "DatabaseError";

  constructor(
    message: string,
    readonly kind: DatabaseErrorKind = "other",
  ) {
    super(message);
  }
}

/** Reasons for a `Refusal` that callers handle. */
export type RefusalReason = "noteGone";

/** Thrown inside a transaction to roll it back and to tell the learner why. */
export class Refusal extends Error {
  override name = "Refusal";

  constructor(
    readonly text: Text,
    readonly reason?: RefusalReason,
  ) {
    super(text.en);
  }
}

/** Finds the kind of an error from SQLite's result code or from the browser's error. */
export function databaseErrorKind(error: unknown): DatabaseErrorKind {
  if (error instanceof DatabaseError) return error.kind;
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
  // The browser's file system reports a full disk only as a failed write (SQLITE_IOERR).
  const isFailedWrite = resultCode === 10;
  if (
    primaryCode === 13 ||
    isFailedWrite ||
    name === "QuotaExceededError" ||
    /quota|disk is full/i.test(message)
  )
    return "full";
  // 18 (SQLITE_TOOBIG) means that a text is too long. Only a damaged row can claim that.
  if ([11, 26, 18].includes(primaryCode)) return "damaged";
  if (name === "NoModificationAllowedError" || name === "InvalidStateError") return "openElsewhere";
  if (/OPFS APIs|getDirectory/i.test(message) || name === "SecurityError") return "noStorage";
  return "other";
}
