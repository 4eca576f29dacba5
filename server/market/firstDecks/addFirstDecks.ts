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
import { type ReadPackage, readPackage } from "../readPackage";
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

/** A blank in each of its numbers makes a card; other notes have one. */
const cardsOf = (fields: readonly string[]) => {
  const numbers = new Set(fields.join().match(/(?<=\{\{c)\d+/g) ?? ["1"]);
  return Array.from(numbers, (number) => ({ ord: Number(number) - 1 }));
};

/** By its question, so that a note keeps it when others come before it. */
const guidOf = (deck: FirstDeck, language: Language, [question = ""]: readonly string[]) =>
  `${deck.key}-${language}-${createHash("sha1").update(question).digest("hex").slice(0, 10)}`;

async function packageOf(deck: FirstDeck, language: Language, now: number): Promise<Blob> {
  const { id, name, type, originalStockKind, flds, tmpls, css } = stockNotetypeForKind(kinds[deck.kind]);
  const first = 1_767_000_000_000 + (2 * firstDecks.indexOf(deck) + (language === "zh" ? 0 : 1)) * 10_000;
  const notes = deck.notes(language);
  const file = await buildPackage({
    decks: { [first]: deck.name[language] },
    notetypes: [
      {
        ...{ id, name, type, originalStockKind, css },
        fields: flds.map((field) => field.name),
        templates: tmpls.map(({ qfmt, afmt }) => [qfmt, afmt] as const),
      },
    ],
    notes: notes.map((fields, position) => ({
      id: first + position * 10,
      guid: guidOf(deck, language, fields),
      mid: id,
      mod: inSeconds(now),
      fields: flds.map((_field, place) => fields[place] ?? ""),
      cards: cardsOf(fields).map((card) => ({ ...card, did: first })),
    })),
  });
  const apkg = new Uint8Array(await file.arrayBuffer());
  const cardCount = notes.reduce((sum, fields) => sum + cardsOf(fields).length, 0);
  return new Blob([writeVPackContainer({ apkg, name: deck.name[language], cardCount })]);
}

/** What these decks were called while one of each spoke both languages. */
const formerName = ({ name }: FirstDeck) => `${name.zh} · ${name.en}`;
const formerPublishers = ["青禾编辑部 Quorvale", "林老师 Ms. Lin"];

/**
 * Gives a market its first decks, each once: what whoever runs the server takes out of it stays away. With all of them or
 * with none, so a server that is stopped meanwhile does it at its next start. Several processes may start at once: one does
 * it.
 */
export async function addFirstDecks(database: Database<MarketTables>, now: number): Promise<void> {
  const missing = async (asked: Database<MarketTables>) => {
    const offered = await asked.selectFrom("market_first_decks").select("key").execute();
    return firstDecks.filter(({ key }) => !offered.some((deck) => deck.key === key));
  };
  const wanted = await missing(database);
  if (wanted.length === 0) return;
  const packages: { about: FirstDeck; deck: NewDeck; read: ReadPackage }[] = [];
  for (const [position, about] of wanted.entries())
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
        // The first in the list is the newest.
        now: now - position * 3600_000,
      };
      packages.push({ about, deck, read: await readPackage(file) });
    }

  await database.transaction().execute(async (changing) => {
    await sql`LOCK TABLE market_first_decks`.execute(changing);
    if ((await missing(changing)).length < wanted.length) return;
    const isNew = !(await changing.selectFrom("market_categories").select("id").limit(1).executeTakeFirst());
    if (isNew) await addCategories(changing);
    await addPublisher(changing);
    for (const { about, deck, read } of packages.reverse()) {
      const former = await changing
        .updateTable("market_decks")
        .set({ name: about.name.zh })
        .where("name", "in", [formerName(about), about.name.zh])
        .returning("id")
        .executeTakeFirst();
      // In a market in use, one that is missing was taken out.
      if (isNew || former) await storeDeck(changing, deck, read);
    }
    await changing
      .insertInto("market_first_decks")
      .values(wanted.map(({ key }) => ({ key })))
      .execute();
  });
}

async function addCategories(changing: Transaction<MarketTables>) {
  const add = async (
    { zh, en, emoji, isForExams = false }: FirstCategory,
    position: number,
    parent_id: number | null,
  ) => {
    const values = { name_zh: zh, name_en: en, emoji, is_for_exams: isForExams, parent_id, position };
    const query = changing.insertInto("market_categories").values(values).returning("id");
    return (await query.executeTakeFirstOrThrow()).id;
  };
  for (const [position, category] of firstCategories.entries()) {
    const parent = await add(category, position, null);
    for (const [place, child] of category.children.entries()) await add(child, place, parent);
  }
}

/** One creator takes the place of those that there were. */
async function addPublisher(changing: Transaction<MarketTables>) {
  const { name, title, bio } = firstPublisher;
  const { id } = await changing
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
    .onConflict((conflict) => conflict.column("name").doUpdateSet({ name_en: name.en }))
    .returning("id")
    .executeTakeFirstOrThrow();
  const former = changing.selectFrom("market_publishers").select("id").where("name", "in", formerPublishers);
  await changing
    .updateTable("market_decks")
    .set({ publisher_id: id })
    .where("publisher_id", "in", former)
    .execute();
  await changing.deleteFrom("market_publishers").where("name", "in", formerPublishers).execute();
}
