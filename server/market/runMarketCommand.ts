import { openAsBlob } from "node:fs";
import { readFile } from "node:fs/promises";
import { extname } from "node:path";
import { sql } from "kysely";
import type * as v from "valibot";
import type { marketCommand } from "../../src/core/net/contract/market";
import { missing } from "../core/Refusal";
import type { ServerContext } from "../core/ServerFeature";
import { notify } from "../support/notify";
import type { SupportTables } from "../support/tables";
import { addDeck } from "./addDeck";
import { saveCreator } from "./creators";
import type { MarketTables } from "./tables";

type Command = v.InferOutput<typeof marketCommand.request>;

const creatorLabel = (publisher: string | null | undefined) =>
  publisher ? `by ${publisher}` : "without a creator";
const dayOf = (date: Date) => date.toISOString().slice(0, 10);

const reviewNotice = {
  zh: { type_label: "举报", title: "你的举报有了结果" },
  en: { type_label: "Report", title: "Your report has been reviewed" },
};

/** Runs one of the operator's commands and returns the lines to print. */
export async function runMarketCommand(
  { database, now }: ServerContext<MarketTables & SupportTables>,
  command: Command,
): Promise<string[]> {
  switch (command.do) {
    case "add": {
      const { file, cover, about } = command;
      const { id, name, replacedDate } = await addDeck(database, {
        file: await openAsBlob(file),
        about,
        cover: cover ? { name: `cover${extname(cover)}`, content: await readFile(cover) } : undefined,
        now: now(),
      });
      const older = replacedDate ? `, replaces the version of ${dayOf(replacedDate)}` : "";
      return [`${id}  "${name}" ${creatorLabel(about.publisher)}${older}`];
    }
    case "creators": {
      const creators = await database
        .selectFrom("market_publishers as creator")
        .leftJoin("market_decks as deck", "deck.publisher_id", "creator.id")
        .groupBy("creator.id")
        .select(["creator.name", "creator.name_en", "creator.title", "creator.is_verified"])
        .select((by) => by.fn.count<number>("deck.id").as("decks"))
        .orderBy("creator.id")
        .execute();
      return creators.map(({ name, name_en, title, is_verified, decks }) =>
        [
          `"${name}"`,
          ...(name_en ? [`(in English: ${name_en})`] : []),
          ...(title ? [title] : []),
          ...(is_verified ? ["verified"] : []),
          `${decks} decks`,
        ].join("  "),
      );
    }
    case "creator":
      return [
        (await saveCreator(database, command))
          ? `"${command.name}" was added. Decks refer to this creator with a line "creator: ${command.name}".`
          : `"${command.name}" was updated.`,
      ];
    case "decks": {
      const decks = await database
        .selectFrom("market_decks as deck")
        .leftJoin("market_publishers as publisher", "publisher.id", "publisher_id")
        .leftJoin("market_categories as category", "category.id", "category_id")
        .select(["deck.id", "deck.name", "card_count", "learners", "created_at"])
        .select(["publisher.name as publisher", "category.name_en as category"])
        .orderBy("deck.id")
        .execute();
      return decks.map(
        ({ id, name, publisher, category, ...deck }) =>
          `${id}  "${name}" ${creatorLabel(publisher)}  ${category ?? "no category"}  ${deck.card_count} cards  ${deck.learners} learners  ${dayOf(deck.created_at)}`,
      );
    }
    case "categories": {
      const categories = await database
        .selectFrom("market_categories as category")
        .leftJoin("market_categories as parent", "parent.id", "category.parent_id")
        .select(["category.name_zh", "category.name_en", "parent.name_en as parent"])
        .orderBy(sql`coalesce(parent.position, category.position)`)
        .orderBy(sql`parent.id IS NOT NULL`)
        .orderBy("category.position")
        .execute();
      return categories.map(
        ({ name_zh, name_en, parent }) => `${parent ? "  " : ""}${name_en} (or: ${name_zh})`,
      );
    }
    case "remove": {
      const removedDeck = await database
        .deleteFrom("market_decks")
        .where("id", "=", command.id)
        .returning(["name", "publisher_id"])
        .executeTakeFirst();
      if (!removedDeck) throw missing(`deck ${command.id}`);
      const publisher = await database
        .selectFrom("market_publishers")
        .select("name")
        .where("id", "=", removedDeck.publisher_id)
        .executeTakeFirst();
      return [
        `"${removedDeck.name}" ${creatorLabel(publisher?.name)} was removed from the market. Learners who have installed it keep it.`,
      ];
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
        .returning(["account_id", "deck_id", "language"])
        .executeTakeFirst();
      if (!report) throw missing(`report ${id}`);
      const offeredDeck = await database
        .selectFrom("market_decks")
        .select("name")
        .where("id", "=", report.deck_id)
        .executeTakeFirst();
      await notify(database, {
        to: report,
        category: "service",
        ...reviewNotice[report.language],
        content: note,
        icon: "flag",
        about: { type: "report", id },
        now: now(),
      });
      const result = `Report ${id} is ${status}, and its author was notified.`;
      if (status === "rejected" || !offeredDeck) return [result];
      return [
        result,
        `The app tells them that "${offeredDeck.name}" was removed, but it is still offered. To remove it: npm run market remove ${report.deck_id}`,
      ];
    }
  }
}
