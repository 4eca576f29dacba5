import { sql } from "kysely";
import { StockKind } from "../../../src/core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../src/core/db/setup/buildStockNotetypes";
import { buildPackage } from "../../../src/features/import/read/buildPackage";
import { writeVPackContainer } from "../../../src/features/import/read/vpackContainer";
import type { Database } from "../../database/openDatabase";
import { type NewDeck, storeDeck } from "../addDeck";
import { type ReadPackage, readPackage } from "../readPackage";
import type { MarketTables } from "../tables";
import { type FirstCategory, type FirstDeck, firstCategories, firstDecks, firstPublishers } from "./decks";

const kinds: Readonly<Record<FirstDeck["kind"], number>> = {
  basic: StockKind.basic,
  cloze: StockKind.cloze,
  choice: StockKind.choice,
};

const cover = ({ emoji, colours: [from, to] }: FirstDeck) =>
  new TextEncoder().encode(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 200">
      <linearGradient id="g" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>
      <rect width="320" height="200" fill="url(#g)"/>
      <circle cx="262" cy="32" r="84" fill="#fff" opacity=".12"/><circle cx="40" cy="190" r="70" fill="#fff" opacity=".1"/>
      <text x="160" y="104" font-size="88" text-anchor="middle" dominant-baseline="central">${emoji}</text>
    </svg>`,
  );

/** A blank in each of its numbers makes a card; other notes have one. */
const cardsOf = (fields: readonly string[]) => {
  const numbers = new Set(fields.join().match(/(?<=\{\{c)\d+/g) ?? ["1"]);
  return Array.from(numbers, (number) => ({ ord: Number(number) - 1 }));
};

async function packageOf(deck: FirstDeck, index: number): Promise<Blob> {
  const { id, name, type, originalStockKind, flds, tmpls, css } = stockNotetypeForKind(kinds[deck.kind]);
  const did = 1_767_000_000_000 + index;
  const file = await buildPackage({
    decks: { [did]: deck.name },
    notetypes: [
      {
        ...{ id, name, type, originalStockKind, css },
        fields: flds.map((field) => field.name),
        templates: tmpls.map(({ qfmt, afmt }) => [qfmt, afmt] as const),
      },
    ],
    notes: deck.notes.map((fields, position) => ({
      id: 1_767_000_000_000 + index * 10_000 + position * 10,
      guid: `quorvale-${index}-${position}`,
      mid: id,
      fields: flds.map((_field, place) => fields[place] ?? ""),
      cards: cardsOf(fields).map((card) => ({ ...card, did })),
    })),
  });
  const apkg = new Uint8Array(await file.arrayBuffer());
  const cardCount = deck.notes.reduce((sum, fields) => sum + cardsOf(fields).length, 0);
  return new Blob([writeVPackContainer({ apkg, name: deck.name, cardCount })]);
}

/**
 * Fills a market that has never had anything: with everything or with nothing, so a server that is stopped meanwhile does
 * it at its next start. Several processes may start at once: one does it.
 */
export async function addFirstDecks(database: Database<MarketTables>, now: number): Promise<void> {
  const hasCategory = (asked: Database<MarketTables>) =>
    asked.selectFrom("market_categories").select("id").limit(1).executeTakeFirst();
  if (await hasCategory(database)) return;
  const decks: { deck: NewDeck; read: ReadPackage }[] = [];
  for (const [index, about] of firstDecks.entries()) {
    const file = await packageOf(about, index);
    const picture = { name: "cover.svg", content: cover(about) };
    const deck = { file, about, cover: picture, now: now - index * 3600_000 };
    decks.push({ deck, read: await readPackage(file) });
  }

  await database.transaction().execute(async (changing) => {
    await sql`LOCK TABLE market_categories`.execute(changing);
    if (await hasCategory(changing)) return;
    const add = async ({ zh, en, emoji }: FirstCategory, position: number, parent_id: number | null) => {
      const values = { name_zh: zh, name_en: en, emoji, parent_id, position };
      const query = changing.insertInto("market_categories").values(values).returning("id");
      return (await query.executeTakeFirstOrThrow()).id;
    };
    for (const [position, category] of firstCategories.entries()) {
      const parent = await add(category, position, null);
      for (const [place, child] of category.children.entries()) await add(child, place, parent);
    }
    for (const publisher of firstPublishers)
      await changing
        .insertInto("market_publishers")
        .values({ ...publisher, avatar_url: "", is_verified: true })
        .execute();
    // The first in the list is the newest.
    for (const { deck, read } of decks.reverse()) await storeDeck(changing, deck, read);
  });
}
