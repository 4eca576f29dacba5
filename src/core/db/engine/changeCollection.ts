import { giveUpSpareRoom } from "../../../platform/spareRoom";
import { AppLogger } from "../../AppLogger";
import type { Text } from "../../text/Text";
import type { AppDatabase, DatabaseTransaction, TransactionOptions } from "./AppDatabase";
import { Refusal, type RefusalReason, troubleOf } from "./DatabaseError";

/** How a write ended, for the one who started it. */
export type Outcome<Value = void> =
  { ok: true; value: Value } | { ok: false; error: Text; reason?: RefusalReason };

const storageFull: Text = {
  zh: "未能保存，存储空间可能已满。请清理一些空间后重试。",
  en: "This was not saved: storage seems to be full. Free up some space and try again.",
};
const notSaved: Text = { zh: "未能保存，请重试。", en: "This was not saved. Please try again." };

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
  return outcomeOf(makesRoom ? inSpareRoom(change) : change());
}

async function inSpareRoom<Value>(change: () => Promise<Value>): Promise<Value> {
  try {
    return await change();
  } catch (error) {
    if (troubleOf(error) !== "full" || !(await giveUpSpareRoom())) throw error;
    return change();
  }
}

/** For changes that run as a job. */
export async function outcomeOf<Value>(change: Promise<Value>): Promise<Outcome<Value>> {
  try {
    return { ok: true, value: await change };
  } catch (error) {
    const reason = error instanceof Refusal ? error.reason : undefined;
    return { ok: false, error: saveErrorText(error), ...(reason && { reason }) };
  }
}

/** What to tell the learner about a write that failed. */
export function saveErrorText(error: unknown): Text {
  if (error instanceof Refusal) return error.text;
  AppLogger.error("[Collection] A write failed", error);
  return troubleOf(error) === "full" ? storageFull : notSaved;
}
