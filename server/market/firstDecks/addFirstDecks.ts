import { createHash } from "node:crypto";
import { sql, type Transaction } from "kysely";
import { inSeconds } from "../../../src/core/db/engine/inSeconds";
import { StockKind } from "../../../src/core/db/notetypes/AnkiNotetype";
import { stockNotetypeForKind } from "../../../src/core/db/setup/buildStockNotetypes";
import type { Language } from "../../../src/core/text/Text";
import { buildPackage } from "../../../src/features/import/read/buildPackage";
import { writeVPackContainer } from "../../../src/features/import/read/vpackContainer";
import type { Database } from "../../database/openDatabase";
import { type NewDeck, storeDeck } from "../addDeck";
import { type PackageContent, readPackage } from "../readPackage";
import type { MarketTables } from "../tables";
import { type FirstCategory, type FirstDeck, firstCategories, firstDecks, firstPublisher } from "./decks";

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

/** A cloze note has a card for each number of its blanks. Other notes have one card. */
const cardsOf = (fields: readonly string[]) => {
  const numbers = new Set(fields.join().match(/(?<=\{\{c)\d+/g) ?? ["1"]);
  return Array.from(numbers, (number) => ({ ord: Number(number) - 1 }));
};

/** A note's `guid` must not change in later versions, so it depends only on the question without hints. */
function guidOf(deck: FirstDeck, language: Language, [question = ""]: readonly string[]): string {
  const withoutHints = question.replace(/(\{\{c\d+::[^:}]*)::[^}]*\}\}/g, "$1}}");
  return `${deck.key}-${language}-${createHash("sha1").update(withoutHints).digest("hex").slice(0, 10)}`;
}

async function packageOf(deck: FirstDeck, language: Language, now: number): Promise<Blob> {
  const { id, name, type, originalStockKind, flds, tmpls, css } = stockNotetypeForKind(kinds[deck.kind]);
  const firstId = 1_767_000_000_000 + (2 * firstDecks.indexOf(deck) + (language === "zh" ? 0 : 1)) * 10_000;
  const notes = deck.notes(language);
  const file = await buildPackage({
    decks: { [firstId]: deck.name[language] },
    notetypes: [
      {
        ...{ id, name, type, originalStockKind, css },
        fields: flds.map((field) => field.name),
        templates: tmpls.map(({ qfmt, afmt }) => [qfmt, afmt] as const),
      },
    ],
    notes: notes.map((fields, position) => ({
      id: firstId + position * 10,
      guid: guidOf(deck, language, fields),
      mid: id,
      mod: inSeconds(now),
      fields: flds.map((_field, place) => fields[place] ?? ""),
      cards: cardsOf(fields).map((card) => ({ ...card, did: firstId })),
    })),
  });
  const apkg = new Uint8Array(await file.arrayBuffer());
  const cardCount = notes.reduce((sum, fields) => sum + cardsOf(fields).length, 0);
  return new Blob([writeVPackContainer({ apkg, name: deck.name[language], cardCount })]);
}

/**
 * Adds the first decks to a new market, all in one transaction: if the server stops meanwhile, the next start
 * adds them. A market with categories stays as it is, because the operator may have removed some decks. If
 * several processes start at once, only one adds them.
 */
export async function addFirstDecks(database: Database<MarketTables>, now: number): Promise<void> {
  const isNew = async (connection: Database<MarketTables>) =>
    !(await connection.selectFrom("market_categories").select("id").limit(1).executeTakeFirst());
  if (!(await isNew(database))) return;
  const packages: { deck: NewDeck; content: PackageContent }[] = [];
  for (const [position, about] of firstDecks.entries())
    for (const language of ["zh", "en"] as const) {
      const file = await packageOf(about, language, now);
      const deck: NewDeck = {
        file,
        about: {
          ...about,
          language,
          name: about.name[language],
          description: about.description[language],
          publisher: firstPublisher.name.zh,
          tags: about.tags[language].split(","),
        },
        cover: { name: "cover.svg", content: cover(about) },
        // Makes the first deck in the list the newest.
        now: now - position * 3600_000,
      };
      packages.push({ deck, content: await readPackage(file) });
    }

  await database.transaction().execute(async (transaction) => {
    await sql`LOCK TABLE market_categories`.execute(transaction);
    if (!(await isNew(transaction))) return;
    await addCategories(transaction);
    await addPublisher(transaction);
    for (const { deck, content } of packages.reverse()) await storeDeck(transaction, deck, content);
  });
}

async function addCategories(transaction: Transaction<MarketTables>) {
  const add = async (
    { zh, en, emoji, isForExams = false }: FirstCategory,
    position: number,
    parent_id: number | null,
  ) => {
    const values = { name_zh: zh, name_en: en, emoji, is_for_exams: isForExams, parent_id, position };
    const query = transaction.insertInto("market_categories").values(values).returning("id");
    return (await query.executeTakeFirstOrThrow()).id;
  };
  for (const [position, category] of firstCategories.entries()) {
    const parent = await add(category, position, null);
    for (const [place, child] of category.children.entries()) await add(child, place, parent);
  }
}

async function addPublisher(transaction: Transaction<MarketTables>) {
  const { name, title, bio } = firstPublisher;
  await transaction
    .insertInto("market_publishers")
    .values({
      ...{
        name: name.zh,
        name_en: name.en,
        title: title.zh,
        title_en: title.en,
        bio: bio.zh,
        bio_en: bio.en,
      },
      avatar_url: "",
      is_verified: true,
    })
    .execute();
}
