import { sql } from "kysely";
import type { AccountId } from "../core/Api";
import type { Database } from "../database/openDatabase";
import { readerName } from "./ownership";
import type { SupportTables } from "./tables";

/** Deletes an account with all its data. */
export const deleteAccount = (database: Database<SupportTables>, id: AccountId): Promise<void> =>
  database.transaction().execute(async (transaction) => {
    await sql`DELETE FROM uploads WHERE '/uploads/' || name IN (
      SELECT unnest(images) FROM ticket_messages JOIN tickets ON tickets.id = ticket_id WHERE account_id = ${id}
    )`.execute(transaction);
    await transaction
      .deleteFrom("notification_states")
      .where("reader", "=", readerName({ accountId: id }))
      .execute();
    await sql`UPDATE market_decks SET rating_sum = rating_sum - rating, rating_count = rating_count - 1
      FROM market_reviews WHERE deck_id = market_decks.id AND account_id = ${id}`.execute(transaction);
    // All other tables have `ON DELETE CASCADE`.
    await transaction.deleteFrom("accounts").where("id", "=", id).execute();
  });
