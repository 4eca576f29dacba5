import { sql } from "kysely";
import type { Database } from "../database/openDatabase";
import type { SupportTables } from "./tables";

/** Deletes a ticket with its pictures, and the notifications about its answers. */
export const deleteTicket = (database: Database<SupportTables>, id: number): Promise<void> =>
  database.transaction().execute(async (transaction) => {
    await sql`DELETE FROM uploads WHERE '/uploads/' || name IN (
      SELECT unnest(images) FROM ticket_messages WHERE ticket_id = ${id}
    )`.execute(transaction);
    await transaction
      .deleteFrom("notifications")
      .where("action_type", "=", "feedback")
      .where("action_target", "=", String(id))
      .execute();
    await transaction.deleteFrom("tickets").where("id", "=", id).execute();
  });
