import type { Transaction } from "kysely";
import type { Database } from "../database/openDatabase";
import { missing } from "../frame/Refusal";
import { storeQuestions } from "./questions";
import { type ReadPackage, readPackage } from "./readPackage";
import { type MarketTables, packageName } from "./tables";

/** What a deck's package does not say of itself. */
export interface DeckAbout {
  readonly name?: string;
  readonly description?: string;
  /** The name of a category in either language. */
  readonly category?: string;
  /** Who made it; a new name makes a new creator. */
  readonly publisher?: string;
  readonly tags?: readonly string[];
  readonly isRecommended?: boolean;
}

export interface NewDeck {
  readonly file: Blob;
  readonly about: DeckAbout;
  readonly cover?: { readonly name: string; readonly content: Uint8Array };
  readonly now: number;
}

const partSize = 1024 * 1024;

export const filesOf = (deckId: number) => `/uploads/market/${deckId}/`;

/** Offers a package in the market. An older one of the same name by the same creator gives its place to it. */
export async function addDeck(database: Database<MarketTables>, deck: NewDeck): Promise<number> {
  const read = await readPackage(deck.file);
  return database.transaction().execute((changing) => storeDeck(changing, deck, read));
}

/** The part of `addDeck` that writes, for whoever changes more at the same time. */
export async function storeDeck(
  changing: Transaction<MarketTables>,
  { file, about, cover, now }: NewDeck,
  read: ReadPackage,
): Promise<number> {
  const name = about.name ?? read.name ?? "Deck";
  const { description = "", tags = [], publisher, isRecommended = false } = about;
  const category = about.category
    ? await changing
        .selectFrom("market_categories")
        .select(["id", "name_zh", "name_en"])
        .where((by) => by.or([by("name_zh", "=", about.category!), by("name_en", "=", about.category!)]))
        .executeTakeFirst()
    : undefined;
  if (about.category && !category) throw missing(`category "${about.category}"`);
  const publisherId = publisher ? await findPublisher(changing, publisher) : null;
  const values = {
    name,
    description,
    category_id: category?.id ?? null,
    publisher_id: publisherId,
    tags: tags.join(","),
    search: [name, description, publisher, ...tags, category?.name_zh, category?.name_en]
      .join("\n")
      .toLowerCase(),
    card_count: read.cardCount,
    is_recommended: isRecommended,
    preview: "",
    image_url: "",
    created_at: new Date(now),
    question_count: null,
  };
  const older = await changing
    .selectFrom("market_decks")
    .select("id")
    .where("name", "=", name)
    .where("publisher_id", publisherId === null ? "is" : "=", publisherId)
    .executeTakeFirst();
  const { id } = older
    ? await changing
        .updateTable("market_decks")
        .set(values)
        .where("id", "=", older.id)
        .returning("id")
        .executeTakeFirstOrThrow()
    : await changing.insertInto("market_decks").values(values).returning("id").executeTakeFirstOrThrow();
  await changing.deleteFrom("market_files").where("deck_id", "=", id).execute();

  const files = new Map(read.media);
  files.set(packageName, new Uint8Array(await file.arrayBuffer()));
  if (cover) files.set(cover.name, cover.content);
  for (const [fileName, content] of files)
    for (let part = 0; part === 0 || part * partSize < content.length; part += 1)
      await changing
        .insertInto("market_files")
        .values({
          deck_id: id,
          name: fileName,
          part,
          content: Buffer.from(content.subarray(part * partSize, (part + 1) * partSize)),
        })
        .execute();
  await changing
    .updateTable("market_decks")
    .set({
      preview: JSON.stringify({ ...read.preview, media_base_url: filesOf(id) }),
      image_url: cover ? filesOf(id) + cover.name : "",
    })
    .where("id", "=", id)
    .execute();
  await storeQuestions(changing, id, read.questions);
  return id;
}

async function findPublisher(database: Database<MarketTables>, name: string): Promise<number> {
  const known = await database
    .selectFrom("market_publishers")
    .select("id")
    .where("name", "=", name)
    .executeTakeFirst();
  if (known) return known.id;
  const made = await database
    .insertInto("market_publishers")
    .values({ name, title: "", bio: "", avatar_url: "", is_verified: false })
    .returning("id")
    .executeTakeFirstOrThrow();
  return made.id;
}
