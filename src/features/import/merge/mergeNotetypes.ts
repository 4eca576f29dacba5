import { fieldSeparator } from "../../../core/db/AnkiNote";
import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import type { Table } from "../../../core/db/engine/Table";
import type { DeckId, NoteId, NotetypeId } from "../../../core/db/ids";
import {
  type AnkiNoteField,
  type AnkiNotetype,
  type AnkiTemplate,
  ankiNotetypeJson,
  isOwnPart,
  StockKind,
} from "../../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../../core/db/notetypes/AnkiNotetypeRepository";
import { notetypeStatements } from "../../../core/db/notetypes/notetypeStatements";
import { aiPromptsTable, templateBeautifyConfigsTable } from "../../../core/db/tables";
import { type SourceId, safeId } from "../read/safeId";
import type { PresentNote } from "./findPresentNotes";
import type { IdAllocator } from "./IdAllocator";
import { maxComparedNotes } from "./mergeDecks";
import {
  findPart,
  lastVersion,
  mergeVersions,
  normalised,
  sidesOf,
  withIds,
  withIdsOf,
} from "./mergeVersions";

interface NotetypeOptions {
  /** The package's database. */
  readonly source: SqliteConnection;
  /** The package's decks that have cards. */
  readonly decks: readonly DeckId[];
  readonly deckOf: (id: DeckId) => DeckId;
  readonly ids: IdAllocator;
  readonly now: number;
}

/** Where the texts and cards of a package's notes belong in a note type here. */
export interface NotePlace {
  readonly notetype: AnkiNotetype;
  /** For each field, its position in the package, or -1. */
  readonly origins: readonly number[];
  /** The same, but -1 also for fields that were here before this import. */
  readonly newOrigins: readonly number[];
  /** Maps the package's template numbers. `undefined` for a template that the learner has deleted. */
  readonly ords: ReadonlyMap<number, number | undefined>;
  /** The numbers of the learner's own templates. */
  readonly ownOrds: readonly number[];
}

/**
 * Finds the place of a note by the id of its note type in the package. `undefined` if the learner has given the note
 * another type.
 */
export type FindPlace = (id: NotetypeId, present?: PresentNote) => NotePlace | undefined;

/**
 * Adds a package's note types to the collection, or updates those of an earlier import: each becomes the author's
 * new version with the learner's changes, in one step for all notes of the deck. Other decks keep theirs.
 */
export async function mergeNotetypes(
  collection: SqliteConnection,
  notetypes: readonly AnkiNotetype[],
  { source, decks, deckOf, ids, now }: NotetypeOptions,
): Promise<FindPlace> {
  const stored = (await AnkiNotetypeRepository.getAllNotetypes(collection)).sort((a, b) => a.id - b.id);
  const existing = new Map(stored.map((notetype) => [notetype.id, withIds(notetype)]));

  const packageNotes = JSON.stringify(
    source
      .rows<{ guid: string; mid: SourceId }>("SELECT CAST(guid AS TEXT) AS guid, mid FROM notes")
      .map(({ guid, mid }) => [guid, safeId(mid)]),
  );
  /** How many notes of each type in the package have which type here. */
  const counts = collection.rows<{ theirs: number; own: number; count: number }>(
    `SELECT value ->> 1 AS theirs, mid AS own, count(*) AS count FROM ${presentNotes} GROUP BY 1, 2`,
    [packageNotes],
  );

  function write(notetype: AnkiNotetype): AnkiNotetype {
    for (const { sql, params } of notetypeStatements(notetype, { now })) collection.run(sql, params);
    existing.set(notetype.id, notetype);
    return notetype;
  }

  function add(notetype: AnkiNotetype): AnkiNotetype {
    const isFree = (id: NotetypeId) =>
      collection.rows("SELECT 1 FROM notetypes WHERE id = ?", [id]).length === 0;
    const id = ids.place(notetype.id, isFree);
    const originalId = id === notetype.id ? notetype.originalId : notetype.id;
    return write({ ...notetype, id, originalId, imported: ankiNotetypeJson.write(notetype) });
  }

  function inDecks(theirs: AnkiNotetype): AnkiNotetype {
    const inDeck = <Part extends { did?: DeckId }>(part: Part): Part =>
      part.did ? { ...part, did: decks.includes(part.did) ? deckOf(part.did) : undefined } : part;
    return { ...inDeck(theirs), tmpls: theirs.tmpls.map(inDeck) };
  }

  /** Returns the texts of some notes of a type, in the package and here. It reads all notes of the package. */
  function readSample(theirs: AnkiNotetype, own: AnkiNotetype) {
    // With "+", SQLite finds the notes by their guids. Otherwise, it would read all notes of the type for each.
    const sample = collection.rows<{ guid: string; flds: string }>(
      `SELECT guid, flds FROM ${presentNotes} WHERE value ->> 1 = ?2 AND +mid = ?3 LIMIT ?4`,
      [packageNotes, theirs.id, own.id, maxComparedNotes],
    );
    const ownTexts = new Map(sample.map(({ guid, flds }) => [guid, flds.split(fieldSeparator)]));
    return source
      .rows<{ guid: string; flds: string }>(
        `SELECT CAST(guid AS TEXT) AS guid, CAST(flds AS TEXT) AS flds FROM notes
         WHERE CAST(guid AS TEXT) IN (SELECT value FROM json_each(?))`,
        [JSON.stringify([...ownTexts.keys()])],
      )
      .map(({ guid, flds }) => ({ theirs: flds.split(fieldSeparator), own: ownTexts.get(guid)! }));
  }

  /** Gives the fields and templates of the package's version the ids that they have here. */
  function recognize(theirs: AnkiNotetype, own: AnkiNotetype): AnkiNotetype {
    let notes: ReturnType<typeof readSample> | undefined;
    // Without ids, a new name may mean another field. Then most notes have other texts.
    const hasSameTexts = (field: AnkiNoteField, { id }: AnkiNoteField) => {
      notes ??= readSample(theirs, own);
      const [from, to] = [theirs.flds.indexOf(field), own.flds.findIndex((one) => one.id === id)];
      const filled = notes.filter((note) => note.theirs[from]);
      return filled.filter((note) => note.theirs[from] === note.own[to]).length * 2 > filled.length;
    };
    return withIds(withIdsOf(own, theirs, hasSameTexts), now);
  }

  const known = collection.rows<{ did: DeckId }>(
    `SELECT DISTINCT ${deckOfCard} AS did FROM ${presentNotes} JOIN cards ON nid = notes.id`,
    [packageNotes],
  );

  /** Returns the notes of this type in decks without any note of the package. */
  function findOtherNotes({ id }: AnkiNotetype): readonly NoteId[] {
    const ownDecks = known.length > 0 ? known.map(({ did }) => did) : decks.map(deckOf);
    const others = collection.rows<{ id: NoteId }>(
      `SELECT DISTINCT notes.id FROM notes JOIN cards ON nid = notes.id
       WHERE mid = ? AND ${deckOfCard} NOT IN (SELECT value FROM json_each(?))`,
      [id, JSON.stringify(ownDecks)],
    );
    return others.map((note) => note.id);
  }

  /** Gives the deck a copy of a note type, with its designs, which cost gems, and the learner's prompts. */
  function copyNotetype(shared: AnkiNotetype, { id }: AnkiNotetype, others: readonly NoteId[]): AnkiNotetype {
    const copy = add({ ...shared, id, preventDeletion: false });
    collection.run("UPDATE notes SET mid = ? WHERE mid = ? AND id NOT IN (SELECT value FROM json_each(?))", [
      copy.id,
      shared.id,
      JSON.stringify(others),
    ]);
    const copyRows = ({ name, columns }: Table, changes: Record<string, string>, condition: string) => {
      const names = Object.keys(columns);
      const values = names.map((column) => changes[column] ?? column);
      const sql = `INSERT INTO ${name} (${names}) SELECT ${values} FROM ${name} WHERE ${condition}`;
      collection.run(sql, [`${shared.id}`, `${copy.id}`]);
    };
    copyRows(templateBeautifyConfigsTable, { ntid: "?2" }, "ntid = ?1");
    copyRows(
      aiPromptsTable,
      { id: "id || '_' || ?2", target_id: "?2" },
      "target_id = ?1 AND NOT is_suggested",
    );
    return copy;
  }

  const places = new Map<string, NotePlace>();
  function addPlace(theirs: AnkiNotetype, notetype: AnkiNotetype, before = notetype): AnkiNotetype {
    const origins = notetype.flds.map((field) => theirs.flds.findIndex(({ id }) => id === field.id));
    const isNew = (position: number) => !findPart(before.flds, notetype.flds[position]!);
    places.set(`${theirs.id} ${notetype.id}`, {
      notetype,
      origins,
      newOrigins: origins.map((origin, position) => (isNew(position) ? origin : -1)),
      ords: new Map(theirs.tmpls.map((template) => [template.ord, findPart(notetype.tmpls, template)?.ord])),
      ownOrds: ownTemplates(notetype).map(({ ord }) => ord),
    });
    return notetype;
  }

  async function update(own: AnkiNotetype, packageType: AnkiNotetype): Promise<AnkiNotetype> {
    const theirs = recognize(packageType, own);
    const last = lastVersion(own);
    // Its author may have renamed it, and scripts often give it a new id.
    const isSameType = last.id === theirs.id || last.name === theirs.name;
    const isOlder = own.imported && isSameType && theirs.mtimeSecs < last.mtimeSecs;
    // Decks with a style may have got a built-in note type, whose style is the learner's.
    if (isOlder || (own.preventDeletion && hasSameTemplates(own, theirs))) return addPlace(theirs, own);
    const merged = mergeVersions(own, inDecks(theirs));
    const others = findOtherNotes(own);
    const isShared = own.preventDeletion || others.length > 0;
    if (isShared && isSame(own, merged)) return addPlace(theirs, own);
    const before = isShared ? copyNotetype(own, theirs, others) : own;
    const fields = merged.flds.map((field) => {
      const oldField = findPart(own.flds, field);
      return { field, origin: oldField && own.flds.indexOf(oldField), nameInTemplates: oldField?.name };
    });
    await AnkiNotetypeRepository.updateNotetype(collection, { before, fields, now });
    return addPlace(theirs, write({ ...merged, id: before.id, originalId: before.originalId }), own);
  }

  const targets = new Map<NotetypeId, AnkiNotetype>();
  const isOfPackage = (one?: AnkiNotetype) => notetypes.some((theirs) => one && hasSameId(one, theirs));
  for (const theirs of notetypes) {
    const countOf = ({ id }: AnkiNotetype) =>
      counts.find((one) => one.theirs === theirs.id && one.own === id)?.count ?? 0;
    /** If several types have replaced one, skipped notes keep the old one. The learner may have changed single notes. */
    const hasMostNotes = (own: AnkiNotetype) =>
      counts.every((one) => one.own !== own.id || one.theirs === theirs.id || one.count * 2 < countOf(own));
    const types = [...existing.values()]
      .filter(({ type }) => type === theirs.type)
      .sort((one, other) => countOf(other) - countOf(one));
    const used = types.filter((one) => countOf(one) > 0);
    const [own = []] = [
      used.filter((one) => hasSameId(one, theirs)),
      types.filter((one) => hasSameId(one, theirs) && isNamesake(one, theirs)).slice(0, 1),
      // The deck shares a note type with another one, or its author has made it anew.
      used.filter((one) => !isOfPackage(one) && !isOwn(one) && hasMostNotes(one)).slice(0, 1),
    ].filter(({ length }) => length > 0);
    const updated: AnkiNotetype[] = [];
    for (const one of own) updated.push(await update(one, theirs));
    const target =
      updated[0] ??
      types.find((one) => (isStock(one) || one.name === theirs.name) && isSame(one, theirs)) ??
      add(withIds(inDecks(theirs), now));
    if (updated.length === 0) addPlace(recognize(theirs, target), target);
    targets.set(theirs.id, target);
  }

  // The author has given their notes other types. No other deck uses them, so the learner has not chosen them.
  const abandoned = counts
    .filter(({ theirs, own }) => !places.has(`${theirs} ${own}`))
    .flatMap(({ own }) => existing.get(own as NotetypeId) ?? [])
    .filter((one) => one.imported && findOtherNotes(one).length === 0);

  return (id, present) => {
    const target = targets.get(id);
    const before = present && existing.get(present.mid);
    const place = places.get(`${id} ${(before ?? target)?.id}`);
    if (place || !before || !target) return place;
    const isByAuthor =
      isOfPackage(before) || abandoned.includes(before) || !stored.some(({ id }) => id === target.id);
    return isByAuthor && !hasOwnParts(before, present) ? places.get(`${id} ${target.id}`) : undefined;
  };
}

/** The package's notes that are here, as `[guid, mid]` of the package and as rows of the collection. */
const presentNotes = "json_each(?1) CROSS JOIN notes ON guid = value ->> 0";
const deckOfCard = "CASE WHEN odid THEN odid ELSE did END";

/** Whether the learner has created it. They may have given it to notes of the package. */
const isOwn = ({ imported, flds }: AnkiNotetype) => !imported && flds.every(isOwnPart);

/** An author who uses this app has created fields and templates in the same way as the learner. */
const ownParts = <Part extends AnkiNoteField | AnkiTemplate>(parts: readonly Part[], last: readonly Part[]) =>
  parts.filter((part) => isOwnPart(part) && !findPart(last, part));
const ownTemplates = (notetype: AnkiNotetype) => ownParts(notetype.tmpls, lastVersion(notetype).tmpls);

/** Whether the learner has edited the note, has filled fields of their own, or has added templates. */
function hasOwnParts(notetype: AnkiNotetype, note: PresentNote): boolean {
  const texts = note.flds.split(fieldSeparator);
  const fields = ownParts(notetype.flds, lastVersion(notetype).flds);
  return (
    note.data !== "" ||
    fields.some((field) => texts[notetype.flds.indexOf(field)]) ||
    ownTemplates(notetype).length > 0
  );
}

/** The style must be the same, too: poems or code may need it for their line breaks. */
const isSame = (one: AnkiNotetype, other: AnkiNotetype) =>
  hasSameTemplates(one, other) && normalised(one.css) === normalised(other.css);

const isStock = ({ originalStockKind }: AnkiNotetype) => originalStockKind !== StockKind.none;

const hasSameTemplates = (one: AnkiNotetype, other: AnkiNotetype) => partsOf(one) === partsOf(other);
const partsOf = ({ originalStockKind, type, flds, tmpls }: AnkiNotetype) =>
  JSON.stringify([originalStockKind, type, fieldNames(flds), tmpls.map((one) => [one.ord, sidesOf(one)])]);
const fieldNames = (fields: readonly AnkiNoteField[]) =>
  fields.map(({ name }) => name.trim()).join(fieldSeparator);

/**
 * A note type whose id was taken has another one here, which may be that of another type of the package. Earlier
 * versions of the app did not store the imported version, but kept its id as `originalId`.
 */
const hasSameId = ({ id, originalId, imported }: AnkiNotetype, theirs: AnkiNotetype) =>
  imported ? imported.id === theirs.id : id === theirs.id || originalId === theirs.id;

/** Scripts that generate decks often copy the id from the same example, so it is not enough. */
function isNamesake(own: AnkiNotetype, theirs: AnkiNotetype): boolean {
  const { name, flds } = lastVersion(own);
  return name === theirs.name && theirs.flds.every((field) => flds.some((one) => one.name === field.name));
}
