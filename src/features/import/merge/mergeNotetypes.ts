import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import type { DeckId, NotetypeId } from "../../../core/db/ids";
import { type AnkiNotetype, StockKind } from "../../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { notetypeStatements } from "../../../core/db/notetypes/notetypeStatements";
import type { IdAllocator } from "./IdAllocator";
import { hasSameTexts, matchTemplates, normalised } from "./matchTemplates";

/**
 * Finds or creates the note type for each of the package's. If its fields or templates differ from all
 * existing ones, it gets an id of its own, because existing notes must keep their fields.
 */
export async function mergeNotetypes(
  collection: SqliteConnection,
  notetypes: readonly AnkiNotetype[],
  { deckOf, ids, now }: { deckOf: (id: DeckId) => DeckId | undefined; ids: IdAllocator; now: number },
): Promise<ReadonlyMap<NotetypeId, NotetypeId>> {
  let known = (await AnkiNotetypeRepository.getAllNotetypes(collection)).sort((a, b) => a.id - b.id);
  const targets = new Map<NotetypeId, NotetypeId>();

  function write(notetype: AnkiNotetype): NotetypeId {
    const inDeck = <Part extends { did?: DeckId }>(part: Part): Part =>
      part.did === undefined ? part : { ...part, did: deckOf(part.did) };
    const written = { ...inDeck(notetype), tmpls: notetype.tmpls.map(inDeck) };
    for (const { sql, params } of notetypeStatements(written, { now })) collection.run(sql, params);
    known = [...known.filter(({ id }) => id !== written.id), written];
    return written.id;
  }

  for (const notetype of notetypes) {
    const same = known.find((candidate) => isSame(candidate, notetype));
    // If the author adds a field, the note type is imported as a new one, which the next version must find.
    const namesake = known.find(
      (one) =>
        !one.preventDeletion &&
        (one.id === notetype.id || one.originalId === notetype.id) &&
        hasSameLayout(one, notetype),
    );
    if (same) targets.set(notetype.id, same.id);
    else if (namesake) {
      const { id, originalId } = namesake;
      if (namesake.mtimeSecs < notetype.mtimeSecs) write({ ...notetype, id, originalId });
      targets.set(notetype.id, id);
    } else {
      const isFree = (id: NotetypeId) =>
        collection.rows("SELECT 1 FROM notetypes WHERE id = ?", [id]).length === 0;
      const id = ids.place(notetype.id, isFree);
      const originalId = id === notetype.id ? notetype.originalId : notetype.id;
      targets.set(notetype.id, write({ ...notetype, id, originalId }));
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
 * The style must be the same, too: poems or code may need it for their line breaks. So must the name if the
 * kind is unknown.
 */
function isSame(one: AnkiNotetype, other: AnkiNotetype): boolean {
  return (
    one.originalStockKind === other.originalStockKind &&
    one.type === other.type &&
    isSameList(one.flds, other.flds, (a, b) => a.name.trim() === b.name.trim()) &&
    isSameList(one.tmpls, other.tmpls, (a, b) => a.ord === b.ord && hasSameTexts(a, b)) &&
    normalised(one.css) === normalised(other.css) &&
    (one.originalStockKind !== StockKind.none || one.name === other.name)
  );
}

function hasSameLayout(one: AnkiNotetype, other: AnkiNotetype): boolean {
  return (
    one.type === other.type &&
    isSameList(one.flds, other.flds, (a, b) => a.name === b.name) &&
    one.tmpls.length === other.tmpls.length &&
    [...matchTemplates(one, other)].every(([ord, otherOrd]) => ord === otherOrd)
  );
}
