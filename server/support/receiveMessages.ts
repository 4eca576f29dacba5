import { randomInt } from "node:crypto";
import { apiCodes } from "../../src/core/net/contract/endpoint";
import { replyToTicket, submitTicket } from "../../src/core/net/contract/support";
import type { Text } from "../../src/core/text/Text";
import type { Api, Caller } from "../core/Api";
import { badRequest, Refusal, tooManyRequests } from "../core/Refusal";
import { exceedsRateLimit } from "../core/rateLimit";
import type { ServerContext } from "../core/ServerFeature";
import { keepUploads } from "../uploads/uploads";
import { isOwn, ownerOf } from "./ownership";
import { ownTicket } from "./ownTicket";
import type { SupportTables } from "./tables";

const texts = {
  closed: { zh: "该工单已完结，无法继续回复", en: "This ticket is closed and cannot be replied to" },
  empty: { zh: "请输入回复内容或添加截图", en: "Please enter a message or add a screenshot" },
  tooMany: { zh: "提交过于频繁，请稍后再试", en: "Too many messages at once. Please try again later." },
} satisfies Record<string, Text>;

const messagesAnHour = { network: 300 };

/** Returns a code such as `FB260310-7K2QX`, short enough to be read out on the phone. */
function newCode(now: number): string {
  const letters = "23456789ABCDEFGHJKLMNPQRSTUVWXYZ";
  const end = Array.from({ length: 5 }, () => letters[randomInt(letters.length)]).join("");
  return `FB${new Date(now).toISOString().slice(2, 10).replaceAll("-", "")}-${end}`;
}

/** Receives new tickets, and replies to existing ones. */
export function receiveMessages(api: Api, { database, now }: ServerContext<SupportTables>) {
  /** Finds the ticket of a repeated request, whose first response was lost or is still to come. */
  const findEarlierTicket = (request_id: string | null, reader: { caller: Caller; anonymousId: string }) =>
    database
      .selectFrom("tickets")
      .select(["id", "feedback_code"])
      .where("request_id", "=", request_id)
      .where(isOwn(reader))
      .executeTakeFirst();
  const findEarlierReply = (request_id: string | null, ticket_id: number) =>
    database
      .selectFrom("ticket_messages")
      .select("id")
      .where("ticket_id", "=", ticket_id)
      .where("request_id", "=", request_id)
      .executeTakeFirst();

  async function admitMessage() {
    if (await exceedsRateLimit("feedback", { database, now: now(), limit: messagesAnHour }))
      throw tooManyRequests(texts.tooMany);
  }

  api.handle(submitTicket, async ({ content, images, anonymous_id, ...ticket }, caller) => {
    const request_id = ticket.request_id ?? null;
    const reader = { caller, anonymousId: anonymous_id };
    const earlierTicket = await findEarlierTicket(request_id, reader);
    if (earlierTicket) return earlierTicket;
    await admitMessage();
    const time = new Date(now());
    const newTicket = await database.transaction().execute(async (transaction) => {
      await keepUploads(transaction, images);
      const storedTicket = await transaction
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
      if (!storedTicket) return undefined;
      await transaction
        .insertInto("ticket_messages")
        .values({
          ticket_id: storedTicket.id,
          sender_type: "user",
          sender_name: "",
          content,
          images,
          request_id: null,
          created_at: time,
        })
        .execute();
      return storedTicket;
    });
    const found = newTicket ?? (await findEarlierTicket(request_id, reader));
    if (!found) throw badRequest("request_id");
    return found;
  });

  api.handle(replyToTicket, async ({ feedback_id, content, images, ...request }, caller) => {
    const request_id = request.request_id ?? null;
    const { status } = await ownTicket(database, feedback_id, { caller, anonymousId: request.anonymous_id });
    const earlierReply = await findEarlierReply(request_id, feedback_id);
    if (earlierReply) return { message_id: earlierReply.id };
    if (status === "closed") throw new Refusal(apiCodes.forbidden, texts.closed);
    if (!content && images.length === 0) throw new Refusal(apiCodes.badRequest, texts.empty);
    await admitMessage();
    const time = new Date(now());
    const newReply = await database.transaction().execute(async (transaction) => {
      await keepUploads(transaction, images);
      // A reply reopens the ticket.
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
    return { message_id: (newReply ?? (await findEarlierReply(request_id, feedback_id)))?.id };
  });
}
