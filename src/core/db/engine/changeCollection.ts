import { AppLogger } from "../../AppLogger";
import type { Text } from "../../text/Text";
import type { AppDatabase, DatabaseTransaction, TransactionOptions } from "./AppDatabase";
import { Refusal, type RefusalReason, troubleOf } from "./DatabaseError";
import { inSpareRoom } from "./spareRoom";

/** How a write ended, for the one who started it. */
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
  /** It deletes, so it may have the room that is kept for that when the device is full. */
  makesRoom?: boolean;
}

/**
 * The door for every change that a learner makes: one transaction, then the lists look again, then success or a
 * text that says what went wrong. An action refuses by throwing a `Refusal`.
 */
export function changeCollection<Value>(
  database: AppDatabase,
  action: (transaction: DatabaseTransaction) => Promise<Value>,
  { makesRoom = false, ...options }: ChangeOptions = {},
): Promise<Outcome<Value>> {
  const change = () => database.runInDatabaseTransaction(action, options);
  return makesRoom ? outcomeOf(inSpareRoom(change), deleteFailed) : outcomeOf(change());
}

/** For changes that run as a job. `failed` says what did not work, before the reason. */
export async function outcomeOf<Value>(change: Promise<Value>, failed?: Text): Promise<Outcome<Value>> {
  try {
    return { ok: true, value: await change };
  } catch (error) {
    const reason = error instanceof Refusal ? error.reason : undefined;
    return { ok: false, error: saveErrorText(error, failed), ...(reason && { reason }) };
  }
}

/** What to tell the learner about a write that failed. A refusal says all itself. */
export function saveErrorText(error: unknown, failed = saveFailed): Text {
  if (error instanceof Refusal) return error.text;
  AppLogger.error("[Collection] A write failed", error);
  const reason = troubleOf(error) === "full" ? storageFull : unknownReason;
  return { zh: failed.zh + reason.zh, en: failed.en + reason.en };
}
