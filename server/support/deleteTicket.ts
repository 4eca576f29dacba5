import { sql } from "kysely";
import type { Database } from "../database/openDatabase";
import type { SupportTables } from "./tables";

/** With its pictures, and the answers behind the learner's bell. */
export const deleteTicket = (database: Database<SupportTables>, id: number): Promise<void> =>
  database.transaction().execute(async (changing) => {
    await sql`DELETE FROM uploads WHERE '/uploads/' || name IN (
      SELECT unnest(images) FROM ticket_messages WHERE ticket_id = ${id}
    )`.execute(changing);
    await changing
      .deleteFrom("notifications")
      .where("action_type", "=", "feedback")
      .where("action_target", "=", String(id))
      .execute();
    await changing.deleteFrom("tickets").where("id", "=", id).execute();
  });
