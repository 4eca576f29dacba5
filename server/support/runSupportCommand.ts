import { randomBytes } from "node:crypto";
import type * as v from "valibot";
import type { supportCommand } from "../../src/core/net/contract/support";
import { hasUsername } from "../account/hasUsername";
import { hashPassword } from "../account/passwords";
import { missing } from "../core/Refusal";
import type { ServerContext } from "../core/ServerFeature";
import { deleteAccount } from "./deleteAccount";
import { deleteTicket } from "./deleteTicket";
import { notify } from "./notify";
import type { SupportTables } from "./tables";

type Command = v.InferOutput<typeof supportCommand.request>;

const answerNotice = {
  zh: { type_label: "反馈回复", title: "客服回复了你的反馈" },
  en: { type_label: "Feedback", title: "Support has replied to you" },
};

const timeOf = (date: Date) => date.toISOString().slice(0, 16).replace("T", " ");

/** Runs one of the operator's commands and returns the lines to print. */
export async function runSupportCommand(
  { database, now, settings }: ServerContext<SupportTables>,
  command: Command,
): Promise<string[]> {
  const time = new Date(now());

  async function accountOf(username: string) {
    const found = await database
      .selectFrom("accounts")
      .select(["id", "username"])
      .where(hasUsername(username))
      .executeTakeFirst();
    if (!found) throw missing(`account "${username}"`);
    return found;
  }

  async function ticketOf(id: number) {
    const found = await database.selectFrom("tickets").selectAll().where("id", "=", id).executeTakeFirst();
    if (!found) throw missing(`ticket ${id}`);
    return found;
  }

  switch (command.do) {
    case "list": {
      const tickets = await database
        .selectFrom("tickets")
        .selectAll()
        .$if(command.status !== undefined, (query) => query.where("status", "=", command.status!))
        .orderBy("updated_at", "desc")
        .limit(50)
        .execute();
      return tickets.map(
        (ticket) =>
          `${ticket.id}  ${timeOf(ticket.updated_at)}  ${ticket.status}  ${ticket.feedback_type}  ${ticket.title}`,
      );
    }
    case "show": {
      const ticket = await ticketOf(command.id);
      const messages = await database
        .selectFrom("ticket_messages")
        .selectAll()
        .where("ticket_id", "=", ticket.id)
        .orderBy("id")
        .execute();
      const { app_version, device_model, os_version, contact_info } = ticket;
      const details = [app_version && `v${app_version}`, device_model, os_version, contact_info];
      return [
        `${ticket.feedback_code}  ${ticket.status}  ${ticket.feedback_type}  rated ${ticket.satisfaction || "-"}`,
        ...(details.some(Boolean) ? [details.filter(Boolean).join("  ")] : []),
        ...messages.flatMap(({ created_at, sender_type, content, images }) => [
          "",
          `${timeOf(created_at)}  ${sender_type}`,
          `    ${content}`,
          ...images,
        ]),
      ];
    }
    case "answer": {
      const ticket = await ticketOf(command.id);
      await database.transaction().execute(async (transaction) => {
        await transaction
          .insertInto("ticket_messages")
          .values({
            ticket_id: ticket.id,
            sender_type: "support",
            sender_name: command.name ?? "",
            content: command.content,
            images: [],
            request_id: null,
            created_at: time,
          })
          .execute();
        await transaction
          .updateTable("tickets")
          .set({ status: "replied", updated_at: time })
          .where("id", "=", ticket.id)
          .execute();
        await notify(transaction, {
          ...answerNotice[ticket.language],
          to: ticket,
          category: "service",
          content: command.content,
          icon: "message-square",
          about: { type: "feedback", id: ticket.id },
          now: now(),
        });
      });
      return [`Answered ${ticket.feedback_code}.`];
    }
    case "status": {
      const ticket = await ticketOf(command.id);
      await database
        .updateTable("tickets")
        .set({ status: command.status, updated_at: time })
        .where("id", "=", ticket.id)
        .execute();
      return [`${ticket.feedback_code} is ${command.status}.`];
    }
    case "forget": {
      const { id, feedback_code } = await ticketOf(command.id);
      await deleteTicket(database, id);
      return [`${feedback_code} was deleted, with its images and answers.`];
    }
    case "password": {
      const { id, username } = await accountOf(command.username);
      const password = randomBytes(5).toString("hex");
      const password_hash = await hashPassword(password, settings.passwordCost);
      await database.transaction().execute(async (transaction) => {
        await transaction.updateTable("accounts").set({ password_hash }).where("id", "=", id).execute();
        // Signs out all phones, so that the owner notices if somebody else has asked for the password.
        await transaction.deleteFrom("logins").where("account_id", "=", id).execute();
      });
      return [`${username} can log in with ${password} now, and choose another one.`];
    }
    case "delete": {
      const { id, username } = await accountOf(command.username);
      await deleteAccount(database, id);
      return [`The account ${username} was deleted, with all its data.`];
    }
    case "notice":
    case "notice-all": {
      const reader = command.do === "notice" ? await accountOf(command.username) : undefined;
      const id = await notify(database, {
        to: reader ? { account_id: reader.id } : {},
        category: "system",
        type_label: "系统通知",
        title: command.title,
        content: command.content,
        icon: "bell",
        now: now(),
      });
      return [`Sent to ${reader?.username ?? "everybody"}. To take it back: npm run support take-back ${id}`];
    }
    case "take-back": {
      const notice = await database
        .deleteFrom("notifications")
        .where("id", "=", command.id)
        .returning("title")
        .executeTakeFirst();
      if (!notice) throw missing(`notice ${command.id}`);
      return [`The notice "${notice.title}" was deleted.`];
    }
  }
}
