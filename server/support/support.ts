import { type Selectable, sql } from "kysely";
import * as contract from "../../src/core/net/contract/support";
import type { Caller } from "../core/Api";
import { checkOperator, sanitizeLines } from "../core/operator";
import { defineFeature, type ServerContext } from "../core/ServerFeature";
import { readPage } from "../database/readPage";
import { isOwn, readerName } from "./ownership";
import { ownTicket } from "./ownTicket";
import { receiveMessages } from "./receiveMessages";
import { runSupportCommand } from "./runSupportCommand";
import { type SupportTables, supportMigrations } from "./tables";

/** How many messages of a ticket are shown. Real tickets have fewer. */
const maxMessages = 300;

/** Support tickets: learners write them and read the answers. */
export const support = defineFeature<SupportTables>({
  name: "support",
  migrations: supportMigrations,
  serve(api, context: ServerContext<SupportTables>) {
    const { database } = context;
    receiveMessages(api, context);

    /** Reads the latest messages of a ticket. */
    const messagesOf = async (id: number) => {
      const messages = await database
        .selectFrom("ticket_messages")
        .selectAll()
        .where("ticket_id", "=", id)
        .orderBy("id", "desc")
        .limit(maxMessages)
        .execute();
      return messages.reverse();
    };

    /** Reads the number of messages and the latest text of each ticket, without loading all messages. */
    const summariesOf = (ids: readonly number[]) =>
      ids.length === 0
        ? Promise.resolve([])
        : database
            .selectFrom("ticket_messages")
            .select((row) => [
              "ticket_id",
              row.fn.countAll<number>().as("count"),
              sql<string>`(array_agg(content ORDER BY id DESC))[1]`.as("latest"),
            ])
            .where("ticket_id", "in", ids)
            .groupBy("ticket_id")
            .execute();

    api.handle(contract.listTickets, async ({ page, pageSize: size, status, anonymous_id }, caller) => {
      const ownTickets = database
        .selectFrom("tickets")
        .where(isOwn({ caller, anonymousId: anonymous_id }))
        .$if(status !== undefined, (query) => query.where("status", "=", status!))
        .selectAll()
        .orderBy("id", "desc");
      const { rows: tickets, total } = await readPage(database, { page, size }, ownTickets);
      const summaries = await summariesOf(tickets.map(({ id }) => id));
      return {
        total,
        list: tickets.map((ticket) => {
          const summary = summaries.find(({ ticket_id }) => ticket_id === ticket.id);
          return {
            ...ticketReply(ticket),
            latest_content: summary?.latest,
            message_count: summary?.count ?? 0,
          };
        }),
      };
    });

    /** Reading a ticket also marks the notifications about its answers as read. */
    const markAnswersRead = (id: number, reader: { caller: Caller; anonymousId: string }) =>
      database
        .insertInto("notification_states")
        .columns(["notification_id", "reader", "is_deleted"])
        .expression(
          database
            .selectFrom("notifications")
            .select((row) => [
              "id",
              sql<string>`${readerName({ ...reader.caller, anonymousId: reader.anonymousId })}::text`.as(
                "reader",
              ),
              row.lit(false).as("is_deleted"),
            ])
            .where("action_type", "=", "feedback")
            .where("action_target", "=", String(id))
            .where(isOwn(reader)),
        )
        .onConflict((conflict) => conflict.doNothing())
        .execute();

    api.handle(contract.readTicket, async ({ id, anonymous_id }, caller) => {
      const reader = { caller, anonymousId: anonymous_id };
      const ticket = await ownTicket(database, id, reader);
      await markAnswersRead(id, reader);
      const messages = await messagesOf(id);
      return {
        ...ticketReply(ticket),
        latest_content: messages.at(-1)?.content,
        message_count: messages.length,
        messages: messages.map(({ ticket_id, request_id, created_at, ...message }) => ({
          ...message,
          feedback_id: ticket_id,
          created_at: created_at.toISOString(),
        })),
      };
    });

    api.handle(contract.rateTicket, async ({ id, satisfaction, anonymous_id }, caller) => {
      await ownTicket(database, id, { caller, anonymousId: anonymous_id });
      await database.updateTable("tickets").set({ satisfaction }).where("id", "=", id).execute();
      return { success: true };
    });

    api.handle(contract.supportCommand, async (command, caller) => {
      checkOperator(context.settings, caller);
      return { lines: sanitizeLines(await runSupportCommand(context, command)) };
    });
  },
});

/** Returns the fields of a ticket that the learner can see. */
function ticketReply(ticket: Selectable<SupportTables["tickets"]>) {
  const { account_id, anonymous_id, request_id, language, created_at, updated_at, ...shown } = ticket;
  return {
    ...shown,
    created_at: created_at.toISOString(),
    updated_at: updated_at.toISOString(),
    latest_message_at: updated_at.toISOString(),
  };
}
