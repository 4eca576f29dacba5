import type { Database } from "../database/openDatabase";
import type { Caller } from "../frame/Api";
import { notFound } from "../frame/Refusal";
import { isOwn } from "./ownership";
import type { SupportTables } from "./tables";

/** Fails for a ticket of somebody else as for one that never was. */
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
