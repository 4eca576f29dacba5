import type { Caller } from "../core/Api";
import { notFound } from "../core/Refusal";
import type { Database } from "../database/openDatabase";
import { isOwn } from "./ownership";
import type { SupportTables } from "./tables";

/** Reads a ticket of this learner. Those of others cause the same error as missing ones. */
export async function ownTicket(
  database: Database<SupportTables>,
  id: number,
  reader: { caller: Caller; anonymousId: string },
) {
  const found = await database
    .selectFrom("tickets")
    .selectAll()
    .where("id", "=", id)
    .where(isOwn(reader))
    .executeTakeFirst();
  if (!found)
    throw notFound({ zh: "反馈详情不存在或已删除", en: "Ticket does not exist or has been deleted" });
  return found;
}
