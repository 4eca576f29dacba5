import type { AnkiDeck } from "../../../core/db/AnkiDeck";
import { inSeconds } from "../../../core/db/engine/inSeconds";
import { jsonBlob } from "../../../core/db/engine/jsonBlob";
import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import { insertStatement } from "../../../core/db/engine/TableRow";
import { type DeckId, defaultDeckConfigId, defaultDeckId } from "../../../core/db/ids";
import { decksTable } from "../../../core/db/tables";
import { deckSeparator, ownDeckName, parentDeckName } from "../../../core/text/deckNames";
import { presetOfDeck } from "../../schedule/decksToday";
import { safeId } from "../read/safeId";
import type { IdAllocator } from "./IdAllocator";

type DeckName = Pick<AnkiDeck, "id" | "name" | "conf">;

/**
 * Returns a function that finds the collection's deck for one of the package's, or creates it, so that no
 * deck is created without cards. A deck that was imported before is recognized by its cards, even if the
 * learner has renamed it. Others are found by name, below the deck that now corresponds to their parent.
 */
export function mergeDecks(
  collection: SqliteConnection,
  {
    source,
    decks,
    ids,
    now,
  }: { source: SqliteConnection; decks: readonly AnkiDeck[]; ids: IdAllocator; now: number },
): (id: DeckId) => DeckId {
  const existing = collection.rows<DeckName>(`SELECT id, name, ${presetOfDeck} AS conf FROM decks`);
  const byName = new Map(existing.map((deck) => [deck.name.toLowerCase(), deck]));
  const packageDeckByName = new Map(decks.map((deck) => [deck.name, deck]));
  const importedDecks = findImportedDecks(collection, { source, decks, existing });

  function findDeck(name: string, deck = packageDeckByName.get(name)): DeckName {
    const existingDeck = byName.get(name.toLowerCase());
    if (existingDeck) return existingDeck;
    const parent = parentDeckName(name);
    const conf = parent === undefined ? defaultDeckConfigId : findDeck(parent).conf;
    const { id: preferredId, mod = inSeconds(now), usn = -1 } = deck ?? {};
    // A new subdeck inherits the options of its parent, which may have an exam date.
    const common = conf === defaultDeckConfigId ? new Uint8Array() : jsonBlob({ conf });
    const row = { name, mtimeSecs: mod, usn, common, kind: new Uint8Array() };
    const id = ids.place<DeckId>(preferredId, (id) => {
      const { sql, params } = insertStatement(decksTable, { ...row, id }, "INSERT OR IGNORE");
      return collection.run(sql, params) === 1;
    });
    const newDeck = { id, name, conf };
    byName.set(name.toLowerCase(), newDeck);
    return newDeck;
  }

  function place(name: string): DeckName {
    const importedDeck = importedDecks.get(name);
    if (importedDeck) return importedDeck;
    const parent = parentDeckName(name);
    if (parent === undefined) return findDeck(name);
    return findDeck(place(parent).name + deckSeparator + ownDeckName(name), packageDeckByName.get(name));
  }

  const names = new Map(decks.map(({ id, name }) => [id, name]));
  const targets = new Map<DeckId, DeckId>();
  return (id) => {
    const target = targets.get(id) ?? place(names.get(id) ?? "Default").id;
    targets.set(id, target);
    return target;
  };
}

const isDefaultName = (name: string) => /^(?:default|默认|系统默认|預設)$/i.test(name);

/** So many notes are enough to recognize a deck or a note type. */
export const maxComparedNotes = 500;

/** Returns the decks of an earlier import of this package, by their names in the package. */
function findImportedDecks(
  collection: SqliteConnection,
  {
    source,
    decks,
    existing,
  }: { source: SqliteConnection; decks: readonly AnkiDeck[]; existing: readonly DeckName[] },
): ReadonlyMap<string, DeckName> {
  const guidsByDeck = new Map<number, Set<string>>();
  const cards = source.each<{ did: number | bigint; guid: string }>(
    `SELECT CASE WHEN odid THEN odid ELSE did END AS did, CAST(guid AS TEXT) AS guid
     FROM cards JOIN notes ON notes.id = nid`,
  );
  for (const { did, guid } of cards) {
    const deckGuids = guidsByDeck.get(safeId(did)) ?? new Set();
    if (deckGuids.size < maxComparedNotes) deckGuids.add(guid);
    guidsByDeck.set(safeId(did), deckGuids);
  }

  const byId = new Map(existing.map((deck) => [deck.id, deck]));
  const importedDecks = new Map<string, DeckName>();
  // Every program has a default deck, with a name in its own language.
  const ownDefault = byId.get(defaultDeckId);
  const theirDefault = decks.find(({ id }) => id === defaultDeckId);
  if (ownDefault && theirDefault && (isDefaultName(theirDefault.name) || !guidsByDeck.has(defaultDeckId)))
    importedDecks.set(theirDefault.name, ownDefault);
  let wasImported = false;
  for (const { id, name } of decks) {
    const deckGuids = [...(guidsByDeck.get(id) ?? [])];
    const [fullest] = collection.rows<{ did: DeckId; count: number }>(
      `SELECT CASE WHEN odid THEN odid ELSE did END AS did, count(DISTINCT nid) AS count
       FROM notes JOIN cards ON nid = notes.id
       WHERE guid IN (SELECT value FROM json_each(?)) GROUP BY 1 ORDER BY count DESC LIMIT 1`,
      [JSON.stringify(deckGuids)],
    );
    if (!fullest) continue;
    wasImported = true;
    const collectionDeck = byId.get(fullest.did);
    // If only a few notes are the same, they may have come with another package, and this deck is new.
    if (collectionDeck && fullest.count * 2 >= deckGuids.length) importedDecks.set(name, collectionDeck);
  }
  // Imported decks keep their ids, so this also finds decks without cards of their own.
  if (wasImported)
    for (const { id, name } of decks) {
      const same = id !== defaultDeckId && byId.get(id);
      if (same && !importedDecks.has(name)) importedDecks.set(name, same);
    }
  return importedDecks;
}
