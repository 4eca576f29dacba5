/*
 * Maps each note type of a package to one in the collection, trying three cases in order: an equal
 * one under any id, one with the same id and layout that may be updated, and otherwise a new one.
 * `known` starts with the collection's note types and is kept current by `write`, so later ones
 * from the package are also compared with earlier ones.
 */
import type { AnkiNotetype } from "../../core/db/AnkiNotetype";
import { StockKind } from "../../core/db/AnkiNotetype";
import type { DeckId, NotetypeId } from "../../core/db/ids";
import { mapToNotetype } from "../../core/db/mapToNotetype";
import { notetypeStatements } from "../../core/db/notetypeStatements";
import type { SqliteConnection, SqlValue } from "../../core/db/SqliteConnection";
import type { Table } from "../../core/db/Table";
import { mapRow } from "../../core/db/TableRow";
import { fieldsTable, notetypesTable, templatesTable } from "../../core/db/tables";
import type { IdChooser } from "./IdChooser";

/**
 * Finds or makes the note type for the notes of each of the package's. One that differs from all here in its fields or
 * cards gets an id of its own: the texts of notes that exist already must stay under their names.
 */
export function mergeNotetypes(
  collection: SqliteConnection,
  notetypes: readonly AnkiNotetype[],
  { decks, ids, now }: { decks: ReadonlyMap<DeckId, DeckId>; ids: IdChooser; now: number },
): ReadonlyMap<NotetypeId, NotetypeId> {
  let known = readNotetypes(collection);
  const targets = new Map<NotetypeId, NotetypeId>();

  function write(notetype: AnkiNotetype): NotetypeId {
    // `decks` translates the package's deck ids into those of the collection, for the note type
    // and for each template. An id that it lacks becomes undefined.
    const inDeck = <Part extends { did?: DeckId }>(part: Part): Part =>
      part.did === undefined ? part : { ...part, did: decks.get(part.did) };
    const written = { ...inDeck(notetype), tmpls: notetype.tmpls.map(inDeck) };
    for (const { sql, params } of notetypeStatements(written, { now })) collection.run(sql, params);
    // Drops the earlier version of the same id, so that later comparisons see the new one.
    known = [...known.filter(({ id }) => id !== written.id), written];
    return written.id;
  }

  for (const notetype of notetypes) {
    const same = known.find((candidate) => isSame(candidate, notetype));
    const namesake = known.find(({ id }) => id === notetype.id);
    if (same) targets.set(notetype.id, same.id);
    else if (namesake && hasSameLayout(namesake, notetype) && !namesake.preventDeletion) {
      // Only a newer version overwrites. With equal times nothing is written, but the notes still
      // go to this id.
      if (namesake.mtimeSecs < notetype.mtimeSecs) write(notetype);
      targets.set(notetype.id, notetype.id);
    } else {
      // Asks the table rather than `known`, which lacks the rows that `readNotetypes` leaves out.
      const isFree = (id: NotetypeId) =>
        collection.rows("SELECT 1 FROM notetypes WHERE id = ?", [id]).length === 0;
      targets.set(notetype.id, write({ ...notetype, id: ids.place(notetype.id, isFree) }));
    }
  }
  return targets;
}

function readNotetypes(collection: SqliteConnection): AnkiNotetype[] {
  const read = <Of extends Table>(table: Of, order: string) =>
    collection
      .rows<Record<string, SqlValue>>(`SELECT * FROM ${table.name} ORDER BY ${order}`)
      .map((row) => mapRow(table, row));
  // The order by `ord` matters, since `isSameList` compares items by position.
  const fields = read(fieldsTable, "ord");
  const templates = read(templatesTable, "ord");
  // A row for which `mapToNotetype` returns nothing is left out.
  return read(notetypesTable, "id").flatMap((row) => {
    const isOfThis = ({ ntid }: { ntid: number }) => ntid === row.id;
    return mapToNotetype(row, fields.filter(isOfThis), templates.filter(isOfThis)) ?? [];
  });
}

const normalised = (text: string) => text.replaceAll("\r\n", "\n").trim();

function isSameList<Item>(
  one: readonly Item[],
  other: readonly Item[],
  isSameItem: (a: Item, b: Item) => boolean,
) {
  return one.length === other.length && one.every((item, index) => isSameItem(item, other[index]!));
}

/** Built-in kinds may look otherwise; for anything else, name and style count too. */
function isSame(one: AnkiNotetype, other: AnkiNotetype): boolean {
  // Ids and times don't count. Two note types of the same built-in kind are equal despite
  // different styles, if type, fields and templates agree.
  return (
    one.originalStockKind === other.originalStockKind &&
    one.type === other.type &&
    isSameList(one.flds, other.flds, (a, b) => a.name.trim() === b.name.trim()) &&
    isSameList(
      one.tmpls,
      other.tmpls,
      (a, b) =>
        a.ord === b.ord &&
        normalised(a.qfmt) === normalised(b.qfmt) &&
        normalised(a.afmt) === normalised(b.afmt),
    ) &&
    (one.originalStockKind !== StockKind.none ||
      (one.name === other.name && normalised(one.css) === normalised(other.css)))
  );
}

/**
 * Template names and texts are not compared, so a newer version of the same id may change these
 * and still overwrite.
 */
function hasSameLayout(one: AnkiNotetype, other: AnkiNotetype): boolean {
  return (
    one.type === other.type &&
    isSameList(one.flds, other.flds, (a, b) => a.name === b.name) &&
    isSameList(one.tmpls, other.tmpls, (a, b) => a.ord === b.ord)
  );
}
