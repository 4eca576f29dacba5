import { randomInt } from "node:crypto";
import { type Selectable, sql } from "kysely";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import * as contract from "../../src/core/net/contract/support";
import type { Text } from "../../src/core/text/Text";
import { readPage } from "../database/readPage";
import type { Caller } from "../frame/Api";
import { countThisHour } from "../frame/attempts";
import { checkOperator, linesToPrint } from "../frame/operator";
import { badRequest, notFound, Refusal, tooMany } from "../frame/Refusal";
import { type Ground, subject } from "../frame/Subject";
import { keepUploads } from "../uploads/uploads";
import { isOwn, ownerOf, readerName } from "./ownership";
import { runSupportCommand } from "./runSupportCommand";
import { type SupportTables, supportMigrations } from "./tables";

const texts = {
  missing: { zh: "反馈详情不存在或已删除", en: "Ticket does not exist or has been deleted" },
  closed: { zh: "该工单已完结，无法继续回复", en: "This ticket is closed and cannot be replied to" },
  empty: { zh: "请输入回复内容或添加截图", en: "Please enter a message or add a screenshot" },
  tooMany: { zh: "提交过于频繁，请稍后再试", en: "Too many messages at once. Please try again later." },
} satisfies Record<string, Text>;

const messagesAnHour = 300;
/** Shown of a ticket. Nobody who needs help writes as many. */
const mostMessages = 300;

/** `FB260310-7K2Q`: short enough to be said on the phone. */
function newCode(now: number): string {
  const letters = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";
  const end = Array.from({ length: 5 }, () => letters[randomInt(letters.length)]).join("");
  return `FB${new Date(now).toISOString().slice(2, 10).replaceAll("-", "")}-${end}`;
}

export const support = subject<SupportTables>({
  name: "support",
  migrations: supportMigrations,
  serve(api, ground: Ground<SupportTables>) {
    const { database, now } = ground;

    /** Fails for a ticket of somebody else as for one that never was. */
    async function ownTicket(id: number, reader: { caller: Caller; anonymousId: string }) {
      const found = await database
        .selectFrom("tickets")
        .selectAll()
        .where("id", "=", id)
        .where(isOwn(reader))
        .executeTakeFirst();
      if (!found) throw notFound(texts.missing);
      return found;
    }

    /** The last ones of one ticket. */
    const messagesOf = async (id: number) => {
      const messages = await database
        .selectFrom("ticket_messages")
        .selectAll()
        .where("ticket_id", "=", id)
        .orderBy("id", "desc")
        .limit(mostMessages)
        .execute();
      return messages.reverse();
    };

    /** What a list says of each ticket's messages, without reading them all. */
    const talkOf = (ids: readonly number[]) =>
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

    /** The phone may not have heard of the answer, or ask again before it is there. */
    const sentBefore = (request_id: string | null, reader: { caller: Caller; anonymousId: string }) =>
      database
        .selectFrom("tickets")
        .select(["id", "feedback_code"])
        .where("request_id", "=", request_id)
        .where(isOwn(reader))
        .executeTakeFirst();
    const repliedBefore = (request_id: string | null, ticket_id: number) =>
      database
        .selectFrom("ticket_messages")
        .select("id")
        .where("ticket_id", "=", ticket_id)
        .where("request_id", "=", request_id)
        .executeTakeFirst();

    async function admitMessage({ address }: Caller) {
      const count = await countThisHour({ database, now: now(), subject: `feedback from ${address}` });
      if (count > messagesAnHour) throw tooMany(texts.tooMany);
    }

    api.answer(contract.listTickets, async ({ page, pageSize: size, status, anonymous_id }, caller) => {
      const own = database
        .selectFrom("tickets")
        .where(isOwn({ caller, anonymousId: anonymous_id }))
        .$if(status !== undefined, (query) => query.where("status", "=", status!))
        .selectAll()
        .orderBy("id", "desc");
      const { rows: tickets, total } = await readPage(database, { page, size }, own);
      const talks = await talkOf(tickets.map(({ id }) => id));
      return {
        total,
        list: tickets.map((ticket) => {
          const talk = talks.find(({ ticket_id }) => ticket_id === ticket.id);
          return {
            ...ticketReply(ticket),
            latest_content: talk?.latest,
            message_count: Number(talk?.count ?? 0),
          };
        }),
      };
    });

    api.answer(contract.submitTicket, async ({ content, images, anonymous_id, ...ticket }, caller) => {
      const request_id = ticket.request_id ?? null;
      const reader = { caller, anonymousId: anonymous_id };
      const earlier = await sentBefore(request_id, reader);
      if (earlier) return earlier;
      await admitMessage(caller);
      const time = new Date(now());
      const sent = await database.transaction().execute(async (transaction) => {
        await keepUploads(transaction, images);
        const stored = await transaction
          .insertInto("tickets")
          .values({
            ...ticket,
            request_id,
            ...ownerOf(reader),
            feedback_code: newCode(now()),
            status: "pending",
            language: caller.language,
            created_at: time,
            updated_at: time,
          })
          .onConflict((conflict) => conflict.column("request_id").doNothing())
          .returning(["id", "feedback_code"])
          .executeTakeFirst();
        if (!stored) return undefined;
        await transaction
          .insertInto("ticket_messages")
          .values({
            ticket_id: stored.id,
            sender_type: "user",
            sender_name: "",
            content,
            images,
            request_id: null,
            created_at: time,
          })
          .execute();
        return stored;
      });
      const found = sent ?? (await sentBefore(request_id, reader));
      if (!found) throw badRequest("request_id");
      return found;
    });

    /** Whoever reads a ticket need not read the same behind the bell. */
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

    api.answer(contract.readTicket, async ({ id, anonymous_id }, caller) => {
      const reader = { caller, anonymousId: anonymous_id };
      const ticket = await ownTicket(id, reader);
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

    api.answer(contract.replyToTicket, async ({ feedback_id, content, images, ...request }, caller) => {
      const request_id = request.request_id ?? null;
      const { status } = await ownTicket(feedback_id, { caller, anonymousId: request.anonymous_id });
      const earlier = await repliedBefore(request_id, feedback_id);
      if (earlier) return { message_id: earlier.id };
      if (status === "closed") throw new Refusal(apiCodes.forbidden, texts.closed);
      if (!content && images.length === 0) throw new Refusal(apiCodes.badRequest, texts.empty);
      await admitMessage(caller);
      const time = new Date(now());
      const sent = await database.transaction().execute(async (transaction) => {
        await keepUploads(transaction, images);
        // Whoever writes again is not done yet.
        await transaction
          .updateTable("tickets")
          .set({ status: "pending", updated_at: time })
          .where("id", "=", feedback_id)
          .execute();
        return transaction
          .insertInto("ticket_messages")
          .values({
            ticket_id: feedback_id,
            sender_type: "user",
            sender_name: "",
            content,
            images,
            request_id,
            created_at: time,
          })
          .onConflict((conflict) => conflict.columns(["ticket_id", "request_id"]).doNothing())
          .returning("id")
          .executeTakeFirst();
      });
      return { message_id: (sent ?? (await repliedBefore(request_id, feedback_id)))?.id };
    });

    api.answer(contract.rateTicket, async ({ id, satisfaction, anonymous_id }, caller) => {
      await ownTicket(id, { caller, anonymousId: anonymous_id });
      await database.updateTable("tickets").set({ satisfaction }).where("id", "=", id).execute();
      return { success: true };
    });

    api.answer(contract.supportCommand, async (command, caller) => {
      checkOperator(ground.settings, caller);
      return { lines: linesToPrint(await runSupportCommand(ground, command)) };
    });
  },
});

/** What the learner gets to see of a ticket. */
function ticketReply(ticket: Selectable<SupportTables["tickets"]>) {
  const { account_id, anonymous_id, request_id, language, created_at, updated_at, ...shown } = ticket;
  return {
    ...shown,
    created_at: created_at.toISOString(),
    updated_at: updated_at.toISOString(),
    latest_message_at: updated_at.toISOString(),
  };
}
