import { AppLogger } from "../../../core/AppLogger";
import type { AnkiCard } from "../../../core/db/AnkiCard";
import { type AnkiNote, fieldSeparator } from "../../../core/db/AnkiNote";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import { insertSql, type Table } from "../../../core/db/engine/Table";
import type { CardId, DeckId, NoteId, NotetypeId } from "../../../core/db/ids";
import { noteSortColumns } from "../../../core/db/noteSortColumns";
import { changedCards, restoreCard } from "../../../core/db/notes/noteWrites";
import type { AnkiNotetype } from "../../../core/db/notetypes/AnkiNotetype";
import { collectClozeOrdinals, possibleOrdinals } from "../../../core/db/notetypes/collectClozeOrdinals";
import { noteLayout } from "../../../core/db/notetypes/noteLayout";
import { cardsTable, notesTable } from "../../../core/db/tables";
import { joinTags, splitTags } from "../../../core/db/tags";
import type { MergePolicy } from "../read/packageImport";
import { safeId } from "../read/safeId";
import { texts } from "../read/texts";
import { findPresentNotes, type PresentNote } from "./findPresentNotes";
import type { IdAllocator } from "./IdAllocator";
import {
  changeTime,
  type ImportedRow,
  normalizeImportedCardMap,
  normalizeImportedNoteMap,
  type PackageTable,
  packageCards,
  packageNotes,
} from "./importedRows";
import { importedSchedule, newSchedule } from "./importedSchedule";
import type { FindPlace, NotePlace } from "./mergeNotetypes";

type NoteRow = Omit<AnkiNote, "flds"> & { flds: string };

export interface MergeOptions {
  readonly policy: MergePolicy;
  /** The package is from the market, so its author's schedule is not imported. */
  readonly isOfMarket: boolean;
  /** When the package's collection was created, in epoch seconds. */
  readonly created: number;
  /** In epoch seconds. */
  readonly now: number;
  readonly ids: IdAllocator;
  readonly findPlace: FindPlace;
  readonly deckOf: (source: DeckId) => DeckId;
  /** Updates references to renamed media in the fields of a note. */
  readonly rename: (fields: string) => string;
}

/** How many of a note's cards are new or updated, and how many are unchanged duplicates. */
interface MergedNote {
  readonly cards: number;
  readonly duplicates: number;
  /** The deck of each card. */
  readonly decks: readonly DeckId[];
}

/**
 * Merges the notes of a package with their cards. Both are read in the order of the notes' ids, so that few
 * are in memory at a time. As a generator, it lets the caller pause between notes.
 */
export function* mergeNotes(
  collection: SqliteConnection,
  source: SqliteConnection,
  options: MergeOptions,
): Generator<MergedNote> {
  const merger = new NoteMerger(collection, options);
  const cards = eachRow<AnkiCard>(source, packageCards, "nid", normalizeImportedCardMap);
  try {
    let card = cards.next();
    for (const page of pagesOf(eachRow<NoteRow>(source, packageNotes, "id", normalizeImportedNoteMap))) {
      merger.lookUp(page);
      for (const note of page) {
        const target = merger.mergeNote(note);
        // Skips cards without a note.
        while (!card.done && card.value.nid < note.id) card = cards.next();
        const merged = { cards: 0, duplicates: 0, decks: [] as DeckId[] };
        let first: AnkiCard | undefined;
        for (; !card.done && card.value.nid === note.id; card = cards.next()) {
          // Merging changes the card.
          if (target.ownOrds?.length) first ??= { ...card.value };
          const { isChanged, did } = merger.mergeCard(card.value, target);
          merged[isChanged || target.outcome !== "duplicate" ? "cards" : "duplicates"] += 1;
          if (did !== undefined) merged.decks.push(did);
        }
        // Not among the decks: if the same package is imported again, it must lead to the same deck.
        if (first) merger.addOwnCards(first, target);
        yield merged;
      }
    }
  } finally {
    cards.return();
  }
}

interface TargetNote {
  readonly id: NoteId;
  readonly outcome: "new" | "updated" | "duplicate";
  /** The collection's note is this version of the note, so missing cards may be added to it. */
  readonly isSame: boolean;
  readonly ords?: NotePlace["ords"];
  /** The learner's own templates that ask something about a new note. */
  readonly ownOrds?: readonly number[];
  /** For a note that the learner has edited: the cards that it can have, since blanks may be gone. */
  readonly possibleOrds?: readonly number[];
}

class NoteMerger {
  /** The collection's notes with the guids of the current page. */
  private present = new Map<string, PresentNote>();
  private readonly copies = new Map<string, number>();

  constructor(
    private readonly collection: SqliteConnection,
    private readonly options: MergeOptions,
  ) {}

  lookUp(notes: readonly NoteRow[]) {
    this.present = new Map(
      findPresentNotes(
        this.collection,
        notes.map(({ guid }) => guid),
      ).map((note) => [note.guid, note]),
    );
  }

  mergeNote(source: NoteRow): TargetNote {
    const { policy, rename, created, now } = this.options;
    const note = Object.assign(source, {
      mid: safeId(source.mid) as NotetypeId,
      // The learner's first edit sets both. Packages may have any values.
      usn: 0,
      data: "",
      flds: rename(source.flds),
      mod: changeTime(source.mod, { created, now }),
    });
    const present = this.present.get(note.guid);
    if (!present) return this.insertNote(note);
    const { id, mid, mod, hasCards } = present;
    const place = this.options.findPlace(note.mid, hasCards ? present : undefined);
    const isUpdated = !hasCards || policy === "always" || (policy === "ifNewer" && mod < note.mod);
    if (isUpdated && place) return this.updateNote(note, present, place);
    const isSameType = place?.notetype.id === mid;
    if (isSameType && place.newOrigins.some((origin) => origin >= 0)) {
      // Even if the note is skipped, its new templates may need the texts of new fields.
      const { flds, sfld, csum, data } = inPlace(note, { ...place, origins: place.newOrigins }, present);
      this.collection.run(updateTexts, [flds, sfld, csum, data, id]);
    }
    if (policy === "keepBoth") return this.insertNote({ ...note, guid: this.freshGuid(note.guid) });
    const isSame = isSameType && mod === note.mod;
    const possibleOrds = isSame ? possibleOrdsOf(present, place) : undefined;
    return { id, outcome: "duplicate", isSame, ords: place?.ords, possibleOrds };
  }

  /** Updates a note, but keeps the learner's own tags and texts. */
  private updateNote(note: NoteRow, present: PresentNote, place: NotePlace): TargetNote {
    const { id, hasCards } = present;
    const tags = joinTags([...splitTags(present.tags), ...splitTags(note.tags)]);
    const updated = { ...inPlace(note, place, present), tags };
    this.removeCards(present, updated, place.notetype);
    this.collection.run(updateNote, [...updatedColumns.map((column) => updated[column]), id]);
    this.present.set(note.guid, { ...present, ...updated, id, hasCards: 1 });
    const ownOrds = hasCards ? [] : askingOwnOrds(updated, place);
    const possibleOrds = possibleOrdsOf(updated, place);
    const outcome = hasCards ? "updated" : "new";
    return { id, outcome, isSame: true, ords: place.ords, ownOrds, possibleOrds };
  }

  /** Adds the cards of the learner's own templates to a new note, in the deck of its first card. */
  addOwnCards(first: AnkiCard, { ownOrds = [], ...target }: TargetNote) {
    for (const ord of ownOrds)
      this.mergeCard(
        { ...first, ...newSchedule(first), ord, odid: first.odid },
        { ...target, ords: undefined },
      );
  }

  /** Adds a card. An existing one keeps its schedule and deck, unless it was studied more in the package. */
  mergeCard(
    source: AnkiCard,
    { id: nid, outcome, isSame, ords, possibleOrds }: TargetNote,
  ): { readonly isChanged: boolean; readonly did?: DeckId } {
    const ord = ords?.has(source.ord) ? ords.get(source.ord) : source.ord;
    if (ord === undefined || possibleOrds?.includes(ord) === false) return { isChanged: false };
    const present = outcome === "new" ? undefined : this.findCard(nid, ord);
    const { created, deckOf, ids, isOfMarket } = this.options;
    const isChanged = present ? outcome === "updated" && !isOfMarket && source.reps > present.reps : isSame;
    if (!isChanged) return { isChanged, did: present?.did };
    const did = deckOf(safeId(source.odid || source.did) as DeckId);
    const schedule = isOfMarket ? newSchedule(source) : importedSchedule(source, created);
    const card = Object.assign(source, schedule, { nid, did, ord });
    if (present)
      this.collection.run(updateCard, [...studiedColumns.map((column) => card[column]), present.id]);
    else
      ids.place<CardId>(safeId(source.id), (id) => {
        const values = cardColumns.map((column) => (column === "id" ? id : card[column]));
        return this.collection.run(insertCard, values) === 1;
      });
    return { isChanged, did };
  }

  /**
   * Deletes the cards whose blank or template the new version lacks. Studied ones are only suspended, until their
   * blank returns.
   */
  private removeCards({ id, mid, flds }: PresentNote, note: NoteRow, notetype: AnkiNotetype) {
    const cards = this.collection.rows<Pick<AnkiCard, "id" | "ord" | "reps">>(
      "SELECT id, ord, reps FROM cards WHERE nid = ?",
      [id],
    );
    const before = mid === notetype.id ? notetype : undefined;
    const stored = { notetype: before, fields: flds.split(fieldSeparator), cards };
    const { removed, restored } = changedCards(stored, { notetype, fields: note.flds.split(fieldSeparator) });
    for (const card of removed)
      this.collection.run(
        card.reps > 0 ? "UPDATE cards SET queue = -1 WHERE id = ?" : "DELETE FROM cards WHERE id = ?",
        [card.id],
      );
    for (const card of restored) this.collection.run(restoreCard, [card.id]);
  }

  private insertNote(source: NoteRow): TargetNote {
    const place = this.options.findPlace(source.mid);
    const note = inPlace(source, place);
    const id = this.options.ids.place<NoteId>(safeId(note.id), (id) => {
      const values = noteColumns.map((column) => (column === "id" ? id : note[column]));
      return this.collection.run(insertNote, values) === 1;
    });
    this.present.set(note.guid, { ...note, id, hasCards: 1 });
    return { id, outcome: "new", isSame: true, ords: place?.ords, ownOrds: askingOwnOrds(note, place) };
  }

  private findCard(nid: NoteId, ord: number) {
    const sql = "SELECT id, did, reps FROM cards WHERE nid = ? AND ord = ? LIMIT 1";
    return this.collection.rows<Pick<AnkiCard, "id" | "did" | "reps">>(sql, [nid, ord])[0];
  }

  /** Returns an unused guid, which is short like all guids: the start of the old one and a number. */
  private freshGuid(guid: string): string {
    const start = guid.slice(0, 7);
    for (let number = (this.copies.get(start) ?? 0) + 1; ; number += 1) {
      const fresh = `${start}_${number}`;
      if (findPresentNotes(this.collection, [fresh]).length > 0) continue;
      this.copies.set(start, number);
      return fresh;
    }
  }
}

const possibleOrdsOf = ({ data, flds }: Pick<NoteRow, "data" | "flds">, { notetype }: NotePlace) =>
  data ? possibleOrdinals(flds.split(fieldSeparator), notetype) : undefined;

function askingOwnOrds({ flds }: NoteRow, place?: NotePlace): readonly number[] {
  if (!place || place.ownOrds.length === 0) return [];
  const asking = collectClozeOrdinals(flds.split(fieldSeparator), place.notetype);
  return asking.filter((ord) => place.ownOrds.includes(ord));
}

/**
 * Returns a package's note as it is stored here. Fields that the package lacks keep their texts, and so do those that
 * the learner has changed since the last import.
 */
function inPlace(note: NoteRow, place?: NotePlace, present?: PresentNote): NoteRow {
  if (!place) return note;
  const { origins, notetype } = place;
  const mid = notetype.id;
  const own = present?.mid === mid ? present : undefined;
  const packageTexts = note.flds.split(fieldSeparator);
  // The learner may have deleted the last field, and a package's note may lack the last text.
  const isInPlace =
    !own?.data &&
    own?.usn !== -1 &&
    packageTexts.length <= origins.length &&
    origins.every((origin, position) => origin === position);
  if (isInPlace) return { ...note, mid };
  const texts = origins.map((origin) => packageTexts[origin]);
  const ownTexts = own?.flds.split(fieldSeparator) ?? [];
  // Before the app stored the author's texts, learners also filled fields that their author had left empty.
  const isOwnText = (position: number) => own?.usn === -1 && texts[position] === "";
  // A learner who has deleted the cards of a note and imports it again wants the author's texts back.
  const lastTexts =
    own?.data && own.hasCards
      ? own.data.split(fieldSeparator)
      : ownTexts.map((text, position) => (isOwnText(position) ? "" : text));
  const isChanged = (position = -1) => (ownTexts[position] ?? "") !== (lastTexts[position] ?? "");
  // Options belong to their answer, and masks to their picture. All other texts stand alone, but a new question would
  // not fit the learner's options.
  const { question, options, answer, masks, picture } = noteLayout(notetype).positions;
  const linked = [options, answer, masks, picture];
  const isKept = (position: number) =>
    isChanged(position) || ([question, ...linked].includes(position) && linked.some(isChanged));
  const fields = texts.map(
    (text, position) => (isKept(position) ? undefined : text) ?? ownTexts[position] ?? "",
  );
  const flds = fields.join(fieldSeparator);
  const data = texts.map((text, position) => text ?? lastTexts[position] ?? "").join(fieldSeparator);
  return { ...note, mid, flds, ...noteSortColumns(fields[0]), data: flds === data ? "" : data };
}

const columnsOf = ({ integers, texts }: PackageTable) => [...integers, ...texts];
const noteColumns = columnsOf(packageNotes) as (keyof NoteRow)[];
const cardColumns = columnsOf(packageCards) as (keyof AnkiCard)[];
const updatedColumns = noteColumns.filter((column) => column !== "id" && column !== "guid");
const studiedColumns = cardColumns.filter((column) => !["id", "nid", "ord"].includes(column));

const insertNewSql = (table: Table, columns: readonly string[]) =>
  `${insertSql(table, columns)} ON CONFLICT (id) DO NOTHING`;
const updateSql = ({ name }: Table, columns: readonly string[]) =>
  `UPDATE ${name} SET ${columns.map((column) => `"${column}" = ?`).join(", ")} WHERE id = ?`;

const insertNote = insertNewSql(notesTable, noteColumns);
const updateNote = updateSql(notesTable, updatedColumns);
const updateTexts =
  "UPDATE notes SET flds = ?, sfld = ?, csum = ?, data = iif(data = '', '', ?) WHERE id = ?";
const insertCard = insertNewSql(cardsTable, cardColumns);
const updateCard = updateSql(cardsTable, studiedColumns);

const pageLength = 500;

function* pagesOf<Row>(rows: Iterable<Row>): Generator<readonly Row[]> {
  let page: Row[] = [];
  for (const row of rows) {
    page.push(row);
    if (page.length < pageLength) continue;
    yield page;
    page = [];
  }
  yield page;
}

/** Some programs store numbers as text, or text as bytes. Only rows with such numbers are normalized. */
function* eachRow<Row>(
  source: SqliteConnection,
  { name, integers, texts: textColumns }: PackageTable,
  order: string,
  normalise: (row: ImportedRow) => ImportedRow,
): Generator<Row, void, void> {
  const read = [
    ...integers.map((column) => `"${column}"`),
    ...textColumns.map((column) => `CAST("${column}" AS TEXT) AS "${column}"`),
  ];
  try {
    for (const row of source.each<ImportedRow>(`SELECT ${read.join(", ")} FROM ${name} ORDER BY ${order}`)) {
      const isOdd = integers.some((column) => typeof row[column] === "string");
      yield (isOdd ? normalise(row) : row) as Row;
    }
  } catch (error) {
    AppLogger.warning(`[Import] The package's ${name} cannot be read`, error);
    throw new Refusal(texts.damagedCollection);
  }
}
