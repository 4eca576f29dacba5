import { AppLogger } from "../AppLogger";
import { deckSeparator, isInDeckSubtree, ownDeckName, parentDeckName } from "../text/deckNames";
import type { Text } from "../text/Text";
import { type AnkiDeck, ankiDeck, ankiDeckJson } from "./AnkiDeck";
import { deleteItems, idsFromJson, moveItems } from "./batchOperations";
import { type DeckConfig, deckConfig, deckConfigJson } from "./DeckConfig";
import type { CollectionReader, DatabaseTransaction } from "./engine/AppDatabase";
import { Refusal } from "./engine/DatabaseError";
import { freeId } from "./engine/freeId";
import { inSeconds } from "./engine/inSeconds";
import { jsonBlob, readJsonBlob } from "./engine/jsonBlob";
import type { SqlRow } from "./engine/Table";
import { insertStatement } from "./engine/TableRow";
import { type CardId, type DeckConfigId, type DeckId, defaultDeckConfigId, defaultDeckId } from "./ids";
import { deckConfigTable, decksTable } from "./tables";

type DeckRow = Omit<SqlRow<typeof decksTable>, "kind">;

const nameTaken = (name: string): Text => ({
  zh: `卡包名称已存在: ${name}`,
  en: `There is already a deck named "${name}"`,
});
const deckMissing = (id: DeckId): Text => ({
  zh: `找不到该卡包: ID=${id}`,
  en: `This deck no longer exists: ID=${id}`,
});

export interface NewDeck {
  /** The full name. Missing parent decks are created. */
  name: string;
  desc?: string;
  /** The deck's own options. By default, it shares those of its parent deck, or has the default ones. */
  options?: Omit<DeckConfig, "id">;
  /** Epoch milliseconds. */
  now: number;
}

/**
 * Stores decks and their options. Writes need a transaction, so that a deck, its options and its cards change
 * together or not at all. They throw a `Refusal` if the learner can solve the problem.
 */
export const DeckRepository = {
  /** Sorted by full name. */
  async getAllDecks(reader: CollectionReader): Promise<AnkiDeck[]> {
    const rows = await reader.runSelect<DeckRow>("SELECT id, name, mtime_secs, usn, common FROM decks");
    return rows.map(readDeck).sort((a, b) => (a.name < b.name ? -1 : Number(a.name > b.name)));
  },

  /** Returns `undefined` if the preset is missing or cannot be read. */
  async readDeckConfig(reader: CollectionReader, id: DeckConfigId): Promise<DeckConfig | undefined> {
    const [row] = await reader.runSelect<SqlRow<typeof deckConfigTable>>(
      "SELECT * FROM deck_config WHERE id = ?",
      [id],
    );
    if (!row) return undefined;
    const { name, mtime_secs: mod, usn, config } = row;
    try {
      return deckConfigJson.read({ ...readJsonBlob(config), id, name, mod, usn });
    } catch (error) {
      AppLogger.warning(`[Decks] The options ${id} cannot be read`, error);
      return undefined;
    }
  },

  async createDeck(transaction: DatabaseTransaction, { name, desc, options, now }: NewDeck): Promise<DeckId> {
    const decks = await readNames(transaction);
    if (decks.some((deck) => isSameName(deck.name, name))) throw new Refusal(nameTaken(name));
    const fullName = await makeParents(transaction, { name, decks, now });
    const id = await newDeckId(transaction, now);
    await insertDeck(transaction, { id, name: fullName, ...(options && { conf: id }), desc, now });
    if (options) await writeDeckConfig(transaction, { ...options, id }, now);
    return id;
  },

  /** Renames a deck and those below it. */
  async changeDeckName(
    transaction: DatabaseTransaction,
    { id, name, now }: { id: DeckId; name: string; now: number },
  ): Promise<void> {
    const decks = await readNames(transaction);
    const deck = decks.find((candidate) => candidate.id === id);
    if (!deck) throw new Refusal(deckMissing(id));
    if (deck.name === name) return;
    if (decks.some((other) => other.id !== id && isSameName(other.name, name)))
      throw new Refusal(nameTaken(name));

    const moved = decks.filter((candidate) => isInDeckSubtree(candidate, deck));
    const others = decks.filter((candidate) => !isInDeckSubtree(candidate, deck));
    const fullName = await makeParents(transaction, { name, decks: others, now });
    for (const each of moved) {
      const newName = each.id === id ? fullName : fullName + each.name.slice(deck.name.length);
      if (others.some((other) => isSameName(other.name, newName))) throw new Refusal(nameTaken(newName));
      await writeCommon(transaction, { id: each.id, change: { name: newName }, now });
    }
  },

  /**
   * Deletes a deck and those below it. Notes with cards in other decks stay. Without `deleteNotes`, the cards
   * are moved to the default deck.
   */
  async deleteDeck(
    transaction: DatabaseTransaction,
    { id, deleteNotes, now }: { id: DeckId; deleteNotes: boolean; now: number },
  ): Promise<void> {
    if (id === defaultDeckId) throw new Error("The default deck cannot be deleted");
    const ids = await deckIdsWithDescendants(transaction, id);
    if (ids.length === 0) throw new Refusal(deckMissing(id));
    const params = [JSON.stringify(ids)];
    const rows = await transaction.runSelect<{ id: CardId }>(
      `SELECT id FROM cards WHERE did IN ${idsFromJson}`,
      params,
    );
    const cards = rows.map((row) => row.id);
    await transaction.runStatement(`DELETE FROM decks WHERE id IN ${idsFromJson}`, params);
    if (deleteNotes) {
      await deleteItems(transaction, { cards }, { emptyNotes: "delete" });
    } else if (cards.length > 0) {
      await makeDefaultDeck(transaction, now);
      await moveItems(transaction, { cards }, { to: defaultDeckId, now });
    }
  },

  /**
   * Saves the options of a deck. Decks below it change as well if they had the same options or the default
   * ones. If other decks use the preset, or may use it later, a new one is stored, so that theirs stays as it
   * is.
   */
  async saveDeckOptions(
    transaction: DatabaseTransaction,
    { id, options, now }: { id: DeckId; options: DeckConfig; now: number },
  ): Promise<void> {
    const decks = await DeckRepository.getAllDecks(transaction);
    const changed = await decksStudiedAlike(transaction, { id, decks });
    const isShared =
      options.id === defaultDeckConfigId ||
      decks.some((deck) => !changed.has(deck.id) && deck.conf === options.id);
    const conf = isShared ? await newDeckId(transaction, now) : options.id;
    await writeDeckConfig(transaction, { ...options, id: conf }, now);
    for (const each of changed) await writeCommon(transaction, { id: each, change: { conf }, now });
  },
};

/** The ids of the deck and of those below it that have the same options or the default ones. */
async function decksStudiedAlike(
  reader: CollectionReader,
  { id, decks }: { id: DeckId; decks: readonly AnkiDeck[] },
): Promise<ReadonlySet<DeckId>> {
  const top = decks.find((deck) => deck.id === id);
  const inside = top ? decks.filter((deck) => isInDeckSubtree(deck, top)) : [];
  const options = new Map<DeckConfigId, string>();
  for (const { conf } of inside) {
    if (options.has(conf)) continue;
    const stored = (await DeckRepository.readDeckConfig(reader, conf)) ?? deckConfig({ id: conf });
    options.set(conf, JSON.stringify({ ...stored, id: 0, name: "", mod: 0, usn: 0 }));
  }
  const alike = inside.filter(
    ({ conf }) => conf === defaultDeckConfigId || options.get(conf) === options.get(top!.conf),
  );
  return new Set([id, ...alike.map((deck) => deck.id)]);
}

/** The ids of a deck and of those below it, sorted by name. Empty if the deck does not exist. */
export async function deckIdsWithDescendants(
  reader: CollectionReader,
  id: DeckId,
  includeChildren = true,
): Promise<DeckId[]> {
  if (!includeChildren) return [id];
  // Not with LIKE, which would treat "%" and "_" in a deck's name as wildcards.
  const rows = await reader.runSelect<{ id: DeckId }>(
    `SELECT deck.id FROM decks AS top JOIN decks AS deck
       ON deck.id = top.id OR substr(deck.name, 1, length(top.name) + 2) = top.name || '::'
     WHERE top.id = ? ORDER BY deck.name`,
    [id],
  );
  return rows.map((row) => row.id);
}

const isSameName = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

function readDeck({ id, name, mtime_secs: mod, usn, common }: DeckRow): AnkiDeck {
  const row = { id, name, mod, usn };
  try {
    const { conf, desc, dyn, collapsed, browserCollapsed } = readJsonBlob(common);
    return ankiDeckJson.read({ ...row, conf, desc, dyn, collapsed, browserCollapsed });
  } catch (error) {
    AppLogger.warning(`[Decks] The settings of deck ${id} cannot be read; the defaults are used`, error);
    return ankiDeck({ ...row, id: id as DeckId });
  }
}

type DeckName = Pick<AnkiDeck, "id" | "name">;

function readNames(reader: CollectionReader): Promise<DeckName[]> {
  return reader.runSelect<DeckName>("SELECT id, name FROM decks");
}

/** Creates the missing parents of a name. Returns the name with its parents spelled as they are stored. */
async function makeParents(
  transaction: DatabaseTransaction,
  { name, decks, now }: { name: string; decks: readonly DeckName[]; now: number },
): Promise<string> {
  const parentName = parentDeckName(name);
  if (parentName === undefined) return name;
  let parent = decks.find((deck) => isSameName(deck.name, parentName))?.name;
  if (parent === undefined) {
    parent = await makeParents(transaction, { name: parentName, decks, now });
    await insertDeck(transaction, { id: await newDeckId(transaction, now), name: parent, now });
  }
  return parent + deckSeparator + ownDeckName(name);
}

/** Not used by any deck or options: a deck and its own options share one id. */
const newDeckId = (transaction: DatabaseTransaction, now: number) =>
  freeId<DeckId & DeckConfigId>(transaction, [decksTable, deckConfigTable], now);

async function insertDeck(
  transaction: DatabaseTransaction,
  { now, ...deck }: Pick<AnkiDeck, "id" | "name"> & Partial<AnkiDeck> & { now: number },
) {
  const seconds = inSeconds(now);
  // A new deck shares the options of its parent. While "A" becomes "A::B::C", two decks have the name "A".
  const rows = await transaction.runSelect<DeckRow>(
    "SELECT id, name, mtime_secs, usn, common FROM decks WHERE name = ? ORDER BY id DESC",
    [parentDeckName(deck.name) ?? ""],
  );
  const [parent] = rows.map(readDeck);
  const { id, name, conf, desc, dyn, collapsed, browserCollapsed } = ankiDeck({
    ...(parent && { conf: parent.conf }),
    ...deck,
  });
  const common = { name, mtime_secs: seconds, usn: -1, conf, desc, dyn, collapsed, browserCollapsed };
  const { sql, params } = insertStatement(decksTable, {
    id,
    name,
    mtimeSecs: seconds,
    usn: -1,
    common: jsonBlob(common),
    kind: jsonBlob({ kind: "normal" }),
  });
  await transaction.runStatement(sql, params);
}

async function makeDefaultDeck(transaction: DatabaseTransaction, now: number) {
  const present = await transaction.runSelect("SELECT 1 FROM decks WHERE id = ?", [defaultDeckId]);
  if (present.length === 0) await insertDeck(transaction, { id: defaultDeckId, name: "Default", now });
}

/** Changes some settings of a deck, and keeps all others, even those that this app does not know. */
async function writeCommon(
  transaction: DatabaseTransaction,
  { id, change, now }: { id: DeckId; change: { name?: string; conf?: DeckConfigId }; now: number },
) {
  const [row] = await transaction.runSelect<DeckRow>("SELECT name, common FROM decks WHERE id = ?", [id]);
  if (!row) throw new Refusal(deckMissing(id));
  let stored = {};
  try {
    stored = readJsonBlob(row.common);
  } catch {
    AppLogger.warning(`[Decks] The settings of deck ${id} could not be read, and are replaced`);
  }
  const seconds = inSeconds(now);
  const common = { ...stored, name: row.name, ...change, mtime_secs: seconds };
  await transaction.runStatement("UPDATE decks SET name = ?, mtime_secs = ?, common = ? WHERE id = ?", [
    common.name,
    seconds,
    jsonBlob(common),
    id,
  ]);
}

async function writeDeckConfig(transaction: DatabaseTransaction, config: DeckConfig, now: number) {
  const saved = { ...config, mod: inSeconds(now) };
  const { id, name, mod: mtimeSecs, usn } = saved;
  const row = { id, name, mtimeSecs, usn, config: jsonBlob(deckConfigJson.write(saved)) };
  const { sql, params } = insertStatement(deckConfigTable, row, "INSERT OR REPLACE");
  await transaction.runStatement(sql, params);
}
