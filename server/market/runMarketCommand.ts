import { openAsBlob } from "node:fs";
import { readFile } from "node:fs/promises";
import { extname } from "node:path";
import type * as v from "valibot";
import type { marketCommand } from "../../src/core/net/contract/market";
import { missing } from "../frame/Refusal";
import type { Ground } from "../frame/Subject";
import { notify } from "../support/notify";
import type { SupportTables } from "../support/tables";
import { addDeck } from "./addDeck";
import type { MarketTables } from "./tables";

type Command = v.InferOutput<typeof marketCommand.request>;

/** What whoever runs the server asks for from the command line; gives the lines to print there. */
export async function runMarketCommand(
  { database, now }: Ground<MarketTables & SupportTables>,
  command: Command,
): Promise<string[]> {
  switch (command.do) {
    case "add": {
      const { file, cover, about } = command;
      const id = await addDeck(database, {
        file: await openAsBlob(file),
        about,
        cover: cover ? { name: `cover${extname(cover)}`, content: await readFile(cover) } : undefined,
        now: now(),
      });
      return [`${id}  ${about.name ?? file}`];
    }
    case "remove": {
      const { numDeletedRows } = await database
        .deleteFrom("market_decks")
        .where("id", "=", command.id)
        .executeTakeFirstOrThrow();
      if (numDeletedRows === 0n) throw missing(`deck ${command.id}`);
      return [`Deck ${command.id} is gone from the market. Who has installed it keeps it.`];
    }
    case "reports": {
      const reports = await database
        .selectFrom("market_reports")
        .where("status", "=", "pending")
        .selectAll()
        .orderBy("id")
        .limit(50)
        .execute();
      return reports.map(
        ({ id, deck_id, deck_name, reason_type, description }) =>
          `${id}  ${reason_type}  deck ${deck_id} "${deck_name}"  ${description}`,
      );
    }
    case "answer": {
      const { id, status, note } = command;
      const time = new Date(now());
      const report = await database
        .updateTable("market_reports")
        .set({ status, handle_note: note, handled_at: time })
        .where("id", "=", id)
        .returning("account_id")
        .executeTakeFirst();
      if (!report) throw missing(`report ${id}`);
      await notify(database, {
        to: report,
        category: "service",
        type_label: "举报 · Report",
        title: "您的举报有了结果 · Your report has been reviewed",
        content: note,
        icon: "flag",
        about: { type: "report", id },
        now: now(),
      });
      return [`Report ${id} is ${status}; who filed it has been told.`];
    }
  }
}
