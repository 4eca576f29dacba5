import { sql } from "kysely";
import * as contract from "../../src/core/net/contract/notifications";
import type { Text } from "../../src/core/text/Text";
import type { Caller } from "../core/Api";
import { tooManyRequests } from "../core/Refusal";
import { exceedsRateLimit } from "../core/rateLimit";
import { defineFeature } from "../core/ServerFeature";
import { readPage } from "../database/readPage";
import { isOwn, readerName } from "./ownership";
import { notificationMigrations, type SupportTables } from "./tables";

/** Rate limit. Many phones may share an address, and each may have several notifications. */
const readByGuestsAnHour = { network: 20_000 };
/** How long learners are shown a notification to everybody. Those who have read it in time keep it. */
const broadcastMs = 30 * 24 * 3600_000;

const texts = {
  tooMany: { zh: "操作过于频繁，请稍后再试", en: "Too many requests. Please try again later." },
} satisfies Record<string, Text>;

interface Reader {
  caller: Caller;
  anonymousId: string | undefined;
}

const nameOf = ({ caller, anonymousId }: Reader) => readerName({ ...caller, anonymousId });

export const notifications = defineFeature<SupportTables>({
  name: "notifications",
  migrations: notificationMigrations,
  serve(api, { database, now }) {
    /**
     * Notifications that a guest has read or deleted stay so for accounts that sign in on this phone.
     * Accounts do not affect each other.
     */
    const statesOf = (reader: Reader) =>
      database
        .selectFrom("notification_states")
        .where("reader", "in", [nameOf(reader), readerName({ anonymousId: reader.anonymousId })])
        .groupBy("notification_id")
        .select(["notification_id as read_id", sql<boolean>`bool_or(is_deleted)`.as("is_deleted")]);

    const inboxOf = (reader: Reader) =>
      database
        .selectFrom("notifications")
        .leftJoin(statesOf(reader).as("states"), "read_id", "id")
        .where((row) =>
          row.or([
            isOwn(reader),
            row.and([
              row("account_id", "is", null),
              row("anonymous_id", "is", null),
              row.or([row("read_id", "is not", null), row("created_at", ">", new Date(now() - broadcastMs))]),
            ]),
          ]),
        )
        .where(sql<boolean>`is_deleted IS NOT TRUE`);

    const countUnread = async (reader: Reader) => {
      const { unread } = await inboxOf(reader)
        .where("read_id", "is", null)
        .select((row) => row.fn.countAll<number>().as("unread"))
        .executeTakeFirstOrThrow();
      return unread;
    };

    async function storeState(
      reader: Reader,
      { ids, isDeleted }: { ids: readonly number[]; isDeleted: boolean },
    ) {
      if (ids.length === 0) return;
      if (!reader.caller.accountId) {
        // Guests can invent ids, and each notification that they read adds a row.
        const counting = { database, now: now(), limit: readByGuestsAnHour, amount: ids.length };
        if (await exceedsRateLimit("messages read by guests", counting)) throw tooManyRequests(texts.tooMany);
      }
      await database
        .insertInto("notification_states")
        .values(ids.map((id) => ({ notification_id: id, reader: nameOf(reader), is_deleted: isDeleted })))
        .onConflict((conflict) =>
          conflict.columns(["reader", "notification_id"]).doUpdateSet({ is_deleted: isDeleted }),
        )
        .execute();
    }

    async function idsOf(reader: Reader, only?: number): Promise<number[]> {
      // All guests without an id would share one state.
      if (!reader.caller.accountId && !reader.anonymousId) return [];
      const found = await inboxOf(reader)
        .$if(only !== undefined, (query) => query.where("id", "=", only!))
        .select("id")
        .execute();
      return found.map(({ id }) => id);
    }

    api.handle(contract.listNotifications, async (request, caller) => {
      const reader = { caller, anonymousId: request.anonymous_id };
      const { category, page, pageSize: size, utc_offset } = request;
      const inbox = inboxOf(reader)
        .$if(category !== "all", (query) =>
          query.where("category", "=", category as Exclude<typeof category, "all">),
        )
        .selectAll("notifications")
        .select("read_id")
        .orderBy("id", "desc");
      const { rows, total } = await readPage(database, { page, size }, inbox);
      return {
        list: rows.map(({ account_id, anonymous_id, read_id, created_at, ...shown }) => ({
          ...shown,
          user_id: account_id ?? 0,
          is_read: read_id !== null,
          created_at: localTime(created_at, utc_offset),
        })),
        total,
        unread_count: await countUnread(reader),
      };
    });

    api.handle(contract.countUnread, async ({ anonymous_id }, caller) => ({
      unread_count: await countUnread({ caller, anonymousId: anonymous_id }),
    }));

    api.handle(contract.markNotificationRead, async ({ id, all, anonymous_id }, caller) => {
      const reader = { caller, anonymousId: anonymous_id };
      const ids = await idsOf(reader, all ? undefined : id);
      await storeState(reader, { ids, isDeleted: false });
      return { success: all || ids.length > 0 };
    });

    api.handle(contract.deleteNotification, async ({ id, anonymous_id }, caller) => {
      const reader = { caller, anonymousId: anonymous_id };
      const ids = await idsOf(reader, id);
      await storeState(reader, { ids, isDeleted: true });
      return { success: ids.length > 0 };
    });
  },
});

/** Formats a time as `2024-03-05 09:07:02`, in the reader's time zone, or the server's if that is unknown. */
function localTime(time: Date, utcOffset = -time.getTimezoneOffset()): string {
  return new Date(time.getTime() + utcOffset * 60_000).toISOString().slice(0, 19).replace("T", " ");
}
