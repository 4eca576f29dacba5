import { sql, type Transaction } from "kysely";
import { deckPath } from "../../src/core/text/deckNames";
import type { Language } from "../../src/core/text/Text";
import { missing } from "../core/Refusal";
import type { ServerContext } from "../core/ServerFeature";
import type { Database } from "../database/openDatabase";
import { storeQuestions } from "./questions";
import { type PackageContent, readPackage } from "./readPackage";
import { type MarketTables, packageName } from "./tables";

/** Details of a deck that its package does not contain. */
interface DeckAbout {
  readonly name?: string;
  readonly description?: string;
  /** Only learners who use this language are offered the deck. By default, all are. */
  readonly language?: Language;
  /** The name of a category in either language. */
  readonly category?: string;
  /** The name of its creator, who is added if the name is new. */
  readonly publisher?: string;
  readonly tags?: readonly string[];
  readonly isRecommended?: boolean;
  /** Shown on the cover, such as "New". `badge_en` replaces it for English readers. */
  readonly badge?: string;
  readonly badge_en?: string;
}

export interface NewDeck {
  readonly file: Blob;
  readonly about: DeckAbout;
  readonly cover?: { readonly name: string; readonly content: Uint8Array };
  readonly now: number;
}

const partSize = 256 * 1024;

export const filesOf = (deckId: number) => `/uploads/market/${deckId}/`;

interface OfferedDeck {
  readonly id: number;
  readonly name: string;
  /** When the replaced version was added. `undefined` if the deck is new. */
  readonly replacedDate: Date | undefined;
}

/** Adds a deck to the market. It replaces an older one of the same name and creator. */
export async function addDeck(database: Database<MarketTables>, deck: NewDeck): Promise<OfferedDeck> {
  await findCategory(database, deck.about);
  const content = await readPackage(deck.file);
  // Before the transaction, so that other requests run between the pieces. Nobody sees the files yet.
  const releaseId = await storeFiles(database, deck, content);
  return database.transaction().execute((transaction) => offerDeck(transaction, deck, content, releaseId));
}

/** The part of `addDeck` that writes, for callers with a transaction of their own. */
export async function storeDeck(
  transaction: Transaction<MarketTables>,
  deck: NewDeck,
  content: PackageContent,
): Promise<OfferedDeck> {
  return offerDeck(transaction, deck, content, await storeFiles(transaction, deck, content));
}

async function storeFiles(
  database: Database<MarketTables>,
  { file, cover, now }: NewDeck,
  { media }: PackageContent,
): Promise<number> {
  const { id } = await database
    .insertInto("market_releases")
    .values({ deck_id: null, created_at: new Date(now) })
    .returning("id")
    .executeTakeFirstOrThrow();
  const files = new Map<string, Blob>([[packageName, file]]);
  for (const [name, content] of media) files.set(name, new Blob([new Uint8Array(content)]));
  if (cover) files.set(cover.name, new Blob([new Uint8Array(cover.content)]));
  for (const [name, content] of files)
    for (let part = 0; part === 0 || part * partSize < content.size; part += 1) {
      const piece = await content.slice(part * partSize, (part + 1) * partSize).arrayBuffer();
      await database
        .insertInto("market_files")
        .values({ release_id: id, name, part, content: Buffer.from(piece) })
        .execute();
    }
  return id;
}

async function offerDeck(
  transaction: Transaction<MarketTables>,
  { about, cover, now }: NewDeck,
  content: PackageContent,
  releaseId: number,
): Promise<OfferedDeck> {
  // Turns the path of a subdeck into one name: `HSK::Level 1` becomes `HSK • Level 1`.
  const name = deckPath(about.name ?? content.name ?? "Deck").en;
  const { description = "", tags = [], publisher, isRecommended = false, language = null } = about;
  const { badge = "", badge_en = null } = about;
  const category = await findCategory(transaction, about);
  const publisherId = publisher ? await findPublisher(transaction, publisher) : null;
  const values = {
    name,
    description,
    language,
    category_id: category?.id ?? null,
    publisher_id: publisherId,
    tags: tags.join(","),
    search: [name, description, publisher, ...tags, category?.name_zh, category?.name_en]
      .join("\n")
      .toLowerCase(),
    card_count: content.cardCount,
    is_recommended: isRecommended,
    badge,
    badge_en,
    preview: "",
    image_url: "",
    created_at: new Date(now),
    question_count: null,
  };
  const older = await transaction
    .selectFrom("market_decks")
    .select(["id", "created_at"])
    .where("name", "=", name)
    .where("publisher_id", publisherId === null ? "is" : "=", publisherId)
    .executeTakeFirst();
  const { id } = older
    ? await transaction
        .updateTable("market_decks")
        .set(values)
        .where("id", "=", older.id)
        .returning("id")
        .executeTakeFirstOrThrow()
    : await transaction.insertInto("market_decks").values(values).returning("id").executeTakeFirstOrThrow();
  await transaction.updateTable("market_releases").set({ deck_id: id }).where("id", "=", releaseId).execute();
  await transaction
    .updateTable("market_decks")
    .set({
      preview: JSON.stringify({ ...content.preview, media_base_url: filesOf(id) }),
      image_url: cover ? filesOf(id) + cover.name : "",
    })
    .where("id", "=", id)
    .execute();
  await storeQuestions(transaction, id, content.questions);
  return { id, name, replacedDate: older?.created_at };
}

async function findCategory(database: Database<MarketTables>, { category }: DeckAbout) {
  if (!category) return undefined;
  const found = await database
    .selectFrom("market_categories")
    .select(["id", "name_zh", "name_en"])
    .where((by) => by.or([by("name_zh", "=", category), by("name_en", "=", category)]))
    .executeTakeFirst();
  if (!found) throw missing(`category "${category}"`);
  return found;
}

async function findPublisher(database: Database<MarketTables>, name: string): Promise<number> {
  const existing = await database
    .selectFrom("market_publishers")
    .select("id")
    .where((by) => by.or([by("name", "=", name), by("name_en", "=", name)]))
    .executeTakeFirst();
  if (existing) return existing.id;
  const added = await database
    .insertInto("market_publishers")
    .values({ name, title: "", bio: "", avatar_url: "", is_verified: false })
    .returning("id")
    .executeTakeFirstOrThrow();
  return added.id;
}

const hour = 3600_000;

/** Deletes replaced releases after an hour, when no download needs them, and incomplete ones after a day. */
export const deleteOldReleases = ({ database, now }: ServerContext<MarketTables>) =>
  sql`DELETE FROM market_releases AS old WHERE
    EXISTS (
      SELECT FROM market_releases AS newer
      WHERE newer.deck_id = old.deck_id AND newer.id > old.id AND newer.created_at < ${new Date(now() - hour)}
    ) OR (deck_id IS NULL AND created_at < ${new Date(now() - 24 * hour)})`.execute(database);
