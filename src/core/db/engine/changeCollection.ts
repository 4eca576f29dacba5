import { AppLogger } from "../../AppLogger";
import type { Text } from "../../text/Text";
import type { AppDatabase, DatabaseTransaction, TransactionOptions } from "./AppDatabase";
import { databaseErrorKind, Refusal, type RefusalReason } from "./DatabaseError";
import { withReservedSpace } from "./reservedSpace";

/** How a write ended. */
export type Outcome<Value = void> =
  { ok: true; value: Value } | { ok: false; error: Text; reason?: RefusalReason };

const saveFailed: Text = { zh: "保存失败: ", en: "Save failed: " };
const deleteFailed: Text = { zh: "删除失败: ", en: "Delete failed: " };
const storageFull: Text = {
  zh: "存储空间可能已满。请清理一些空间后重试。",
  en: "Storage seems to be full. Free up some space and try again.",
};
const unknownReason: Text = { zh: "请重试。", en: "Please try again." };

export interface ChangeOptions extends TransactionOptions {
  /** Set for deletions: on a full device, they may use the reserved disk space. */
  makesRoom?: boolean;
}

/**
 * Runs a change that the learner starts: one transaction, then listeners are notified. Returns success or a
 * text that tells what went wrong. To refuse the change, the action throws a `Refusal`.
 */
export function changeCollection<Value>(
  database: AppDatabase,
  action: (transaction: DatabaseTransaction) => Promise<Value>,
  { makesRoom = false, ...options }: ChangeOptions = {},
): Promise<Outcome<Value>> {
  const change = () => database.runInDatabaseTransaction(action, options);
  return makesRoom ? outcomeOf(withReservedSpace(change), deleteFailed) : outcomeOf(change());
}

/** For changes that run as a job. `failed` is the text before the reason. */
export async function outcomeOf<Value>(change: Promise<Value>, failed?: Text): Promise<Outcome<Value>> {
  try {
    return { ok: true, value: await change };
  } catch (error) {
    const reason = error instanceof Refusal ? error.reason : undefined;
    return { ok: false, error: saveErrorText(error, failed), ...(reason && { reason }) };
  }
}

/** The text for the learner about a failed write. */
export function saveErrorText(error: unknown, failed = saveFailed): Text {
  if (error instanceof Refusal) return error.text;
  AppLogger.error("[Collection] A write failed", error);
  const reason = databaseErrorKind(error) === "full" ? storageFull : unknownReason;
  return { zh: failed.zh + reason.zh, en: failed.en + reason.en };
}
