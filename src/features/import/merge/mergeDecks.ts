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
  const present = collection.rows<DeckName>(`SELECT id, name, ${presetOfDeck} AS conf FROM decks`);
  const byName = new Map(present.map((deck) => [deck.name.toLowerCase(), deck]));
  const packaged = new Map(decks.map((deck) => [deck.name, deck]));
  const homes = findHomes(collection, { source, decks, present });

  function findDeck(name: string, deck = packaged.get(name)): DeckName {
    const known = byName.get(name.toLowerCase());
    if (known) return known;
    const parent = parentDeckName(name);
    const conf = parent === undefined ? defaultDeckConfigId : findDeck(parent).conf;
    const { id: wished, mod = inSeconds(now), usn = -1 } = deck ?? {};
    // A new subdeck inherits the options of its parent, which may have an exam date.
    const common = conf === defaultDeckConfigId ? new Uint8Array() : jsonBlob({ conf });
    const row = { name, mtimeSecs: mod, usn, common, kind: new Uint8Array() };
    const id = ids.place<DeckId>(wished, (id) => {
      const { sql, params } = insertStatement(decksTable, { ...row, id }, "INSERT OR IGNORE");
      return collection.run(sql, params) === 1;
    });
    const made = { id, name, conf };
    byName.set(name.toLowerCase(), made);
    return made;
  }

  function place(name: string): DeckName {
    const home = homes.get(name);
    if (home) return home;
    const parent = parentDeckName(name);
    if (parent === undefined) return findDeck(name);
    return findDeck(place(parent).name + deckSeparator + ownDeckName(name), packaged.get(name));
  }

  const names = new Map(decks.map(({ id, name }) => [id, name]));
  const placed = new Map<DeckId, DeckId>();
  return (id) => {
    const known = placed.get(id) ?? place(names.get(id) ?? "Default").id;
    placed.set(id, known);
    return known;
  };
}

const isDefaultName = (name: string) => /^(?:default|默认|系统默认|預設)$/i.test(name);

/** So many notes are enough to recognize a deck or a note type. */
export const maxComparedNotes = 500;

/** Returns the decks of an earlier import of this package, by their names in the package. */
function findHomes(
  collection: SqliteConnection,
  {
    source,
    decks,
    present,
  }: { source: SqliteConnection; decks: readonly AnkiDeck[]; present: readonly DeckName[] },
): ReadonlyMap<string, DeckName> {
  const guids = new Map<number, Set<string>>();
  const cards = source.each<{ did: number | bigint; guid: string }>(
    `SELECT CASE WHEN odid THEN odid ELSE did END AS did, CAST(guid AS TEXT) AS guid
     FROM cards JOIN notes ON notes.id = nid`,
  );
  for (const { did, guid } of cards) {
    const listed = guids.get(safeId(did)) ?? new Set();
    if (listed.size < maxComparedNotes) listed.add(guid);
    guids.set(safeId(did), listed);
  }

  const byId = new Map(present.map((deck) => [deck.id, deck]));
  const homes = new Map<string, DeckName>();
  // Every program has a default deck, with a name in its own language.
  const ownDefault = byId.get(defaultDeckId);
  const theirDefault = decks.find(({ id }) => id === defaultDeckId);
  if (ownDefault && theirDefault && (isDefaultName(theirDefault.name) || !guids.has(defaultDeckId)))
    homes.set(theirDefault.name, ownDefault);
  let wasImported = false;
  for (const { id, name } of decks) {
    const asked = [...(guids.get(id) ?? [])];
    const [most] = collection.rows<{ did: DeckId; count: number }>(
      `SELECT CASE WHEN odid THEN odid ELSE did END AS did, count(DISTINCT nid) AS count
       FROM notes JOIN cards ON nid = notes.id
       WHERE guid IN (SELECT value FROM json_each(?)) GROUP BY 1 ORDER BY count DESC LIMIT 1`,
      [JSON.stringify(asked)],
    );
    if (!most) continue;
    wasImported = true;
    const home = byId.get(most.did);
    // If only a few notes are the same, they may have come with another package, and this deck is new.
    if (home && most.count * 2 >= asked.length) homes.set(name, home);
  }
  // Imported decks keep their ids, so this also finds decks without cards of their own.
  if (wasImported)
    for (const { id, name } of decks) {
      const same = id !== defaultDeckId && byId.get(id);
      if (same && !homes.has(name)) homes.set(name, same);
    }
  return homes;
}
