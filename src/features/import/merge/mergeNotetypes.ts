import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import type { DeckId, NotetypeId } from "../../../core/db/ids";
import { type AnkiNotetype, StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { notetypeStatements } from "../../../core/db/notetypes/notetypeStatements";
import { findPresentNotes } from "./findPresentNotes";
import type { IdAllocator } from "./IdAllocator";
import { hasSameTexts, matchTemplates, normalised } from "./matchTemplates";
import { maxComparedNotes } from "./mergeDecks";

interface NotetypeOptions {
  /** The package's database. */
  readonly source: SqliteConnection;
  readonly deckOf: (id: DeckId) => DeckId | undefined;
  readonly ids: IdAllocator;
  readonly now: number;
}

/**
 * Finds or creates the note type for each of the package's. If none fits, it gets an id of its own, because
 * existing notes must keep their fields and their style.
 */
export async function mergeNotetypes(
  collection: SqliteConnection,
  notetypes: readonly AnkiNotetype[],
  { source, deckOf, ids, now }: NotetypeOptions,
): Promise<ReadonlyMap<NotetypeId, NotetypeId>> {
  let existingTypes = (await AnkiNotetypeRepository.getAllNotetypes(collection)).sort((a, b) => a.id - b.id);
  const targets = new Map<NotetypeId, NotetypeId>();

  function write(packageType: AnkiNotetype): NotetypeId {
    const inDeck = <Part extends { did?: DeckId }>(part: Part): Part =>
      part.did === undefined ? part : { ...part, did: deckOf(part.did) };
    const localType = { ...inDeck(packageType), tmpls: packageType.tmpls.map(inDeck) };
    for (const { sql, params } of notetypeStatements(localType, { now })) collection.run(sql, params);
    existingTypes = [...existingTypes.filter(({ id }) => id !== localType.id), localType];
    return localType.id;
  }

  /**
   * Whether an existing note type is a version of the package's. The id is not enough: scripts that generate
   * decks often copy it from the same example. A deck from another script has another name, and none of the
   * package's notes. The learner may have renamed the note type, so one of the two is enough.
   */
  function isVersion(existingType: AnkiNotetype, packageType: AnkiNotetype): boolean {
    const canBeVersion =
      !existingType.preventDeletion &&
      hasSameId(existingType, packageType) &&
      hasSameLayout(existingType, packageType);
    return canBeVersion && (existingType.name === packageType.name || hasNotesOf(existingType, packageType));
  }

  /**
   * Whether the package's notes already have this note type of the same kind, though with another style: a
   * built-in one, or that of another deck. Earlier versions of the app ignored the style. Another type would
   * only restyle the notes that an update changes.
   */
  function isShared(existingType: AnkiNotetype, packageType: AnkiNotetype): boolean {
    return canBeShared(existingType, packageType) && hasNotesOf(existingType, packageType);
  }

  /**
   * Whether decks without any note of the package have this note type. In the package's own decks, the author
   * may have deleted notes since, and the learner may have added some.
   */
  function isInOtherDecks({ id }: AnkiNotetype): boolean {
    const notes = collection.rows<{ did: DeckId; guid: string }>(
      `SELECT DISTINCT CASE WHEN odid THEN odid ELSE did END AS did, guid
       FROM notes JOIN cards ON nid = notes.id WHERE mid = ?`,
      [id],
    );
    const others = source.rows(
      `SELECT value ->> 'did' AS deck FROM json_each(?)
       GROUP BY deck HAVING max(value ->> 'guid' IN (SELECT CAST(guid AS TEXT) FROM notes)) = 0 LIMIT 1`,
      [JSON.stringify(notes)],
    );
    return others.length > 0;
  }

  /** Whether notes of the package's type are in the collection, where they have the existing type. */
  function hasNotesOf(existingType: AnkiNotetype, { id }: AnkiNotetype): boolean {
    const notes = source.rows<{ guid: string }>(
      "SELECT CAST(guid AS TEXT) AS guid FROM notes WHERE mid = ? LIMIT ?",
      [id, maxComparedNotes],
    );
    const guids = notes.map(({ guid }) => guid);
    return findPresentNotes(collection, guids).some(({ mid }) => mid === existingType.id);
  }

  for (const packageType of notetypes) {
    const version = existingTypes.find((one) => isVersion(one, packageType));
    const target =
      version ??
      existingTypes.find((one) => isShared(one, packageType)) ??
      existingTypes.find((one) => isSame(one, packageType));
    if (target) {
      const { id, originalId, mtimeSecs } = target;
      const isOutdated = version && mtimeSecs < packageType.mtimeSecs && !isSame(version, packageType);
      // A new style must not change the cards of other decks.
      if (isOutdated && !(canBeShared(version, packageType) && isInOtherDecks(version)))
        write({ ...packageType, id, originalId });
      targets.set(packageType.id, id);
    } else {
      const isFree = (id: NotetypeId) =>
        collection.rows("SELECT 1 FROM notetypes WHERE id = ?", [id]).length === 0;
      const id = ids.place(packageType.id, isFree);
      const originalId = id === packageType.id ? packageType.originalId : packageType.id;
      targets.set(packageType.id, write({ ...packageType, id, originalId }));
    }
  }
  return targets;
}

function isSameList<Item>(
  one: readonly Item[],
  other: readonly Item[],
  isSameItem: (a: Item, b: Item) => boolean,
) {
  return one.length === other.length && one.every((item, index) => isSameItem(item, other[index]!));
}

/**
 * The style must be the same, too: poems or code may need it for their line breaks. If the kind is unknown, note
 * types with different ids must also have the same name.
 */
function isSame(one: AnkiNotetype, other: AnkiNotetype): boolean {
  return (
    hasSameTemplates(one, other) &&
    normalised(one.css) === normalised(other.css) &&
    (one.originalStockKind !== StockKind.none || one.name === other.name || hasSameId(one, other))
  );
}

/** Whether decks with these note types can have one in common, though their styles may differ. */
const canBeShared = (one: AnkiNotetype, other: AnkiNotetype) =>
  one.originalStockKind !== StockKind.none && hasSameTemplates(one, other);

/** Whether both have the same kind, fields and templates. */
function hasSameTemplates(one: AnkiNotetype, other: AnkiNotetype): boolean {
  return (
    one.originalStockKind === other.originalStockKind &&
    one.type === other.type &&
    isSameList(one.flds, other.flds, (a, b) => a.name.trim() === b.name.trim()) &&
    isSameList(one.tmpls, other.tmpls, (a, b) => a.ord === b.ord && hasSameTexts(a, b))
  );
}

/** A note type that found its id taken has another one here, and keeps the package's as `originalId`. */
const hasSameId = (one: AnkiNotetype, { id }: AnkiNotetype) => one.id === id || one.originalId === id;

function hasSameLayout(one: AnkiNotetype, other: AnkiNotetype): boolean {
  return (
    one.type === other.type &&
    isSameList(one.flds, other.flds, (a, b) => a.name === b.name) &&
    one.tmpls.length === other.tmpls.length &&
    [...matchTemplates(one, other)].every(([ord, otherOrd]) => ord === otherOrd)
  );
}
