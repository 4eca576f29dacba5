import { AppLogger } from "../../../core/AppLogger";
import type { AnkiCard } from "../../../core/db/AnkiCard";
import { type AnkiNote, fieldSeparator } from "../../../core/db/AnkiNote";
import { Refusal } from "../../../core/db/engine/DatabaseError";
import type { SqliteConnection } from "../../../core/db/engine/SqliteConnection";
import { insertSql, type Table } from "../../../core/db/engine/Table";
import type { CardId, DeckId, NoteId, NotetypeId } from "../../../core/db/ids";
import { noteSortColumns } from "../../../core/db/noteSortColumns";
import { changedCards } from "../../../core/db/notes/noteWrites";
import { type AnkiNotetype, isOwnPart } from "../../../core/db/notetypes/AnkiNotetype";
import { hasClozeCards } from "../../../core/db/notetypes/collectClozeOrdinals";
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
import { matchFields } from "./matchFields";
import { matchTemplates } from "./matchTemplates";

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
  readonly notetypes: ReadonlyMap<NotetypeId, NotetypeId>;
  /** All note types of the collection, including those of the package. */
  readonly notetypeById: ReadonlyMap<NotetypeId, AnkiNotetype>;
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
        for (; !card.done && card.value.nid === note.id; card = cards.next()) {
          const { isChanged, did } = merger.mergeCard(card.value, target);
          merged[isChanged || target.outcome !== "duplicate" ? "cards" : "duplicates"] += 1;
          if (did !== undefined) merged.decks.push(did);
        }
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
  /** Maps the package's template numbers to those of the note's type. `undefined` if they are the same. */
  readonly ords?: ReadonlyMap<number, number>;
}

class NoteMerger {
  /** The collection's notes with the guids of the current page. */
  private present = new Map<string, PresentNote>();
  private readonly copies = new Map<string, number>();
  private readonly matches = new Map<string, ReadonlyMap<number, number>>();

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
    const { policy, notetypes, rename, created, now } = this.options;
    const sourceType = safeId(source.mid) as NotetypeId;
    const mid = notetypes.get(sourceType) ?? sourceType;
    const note = Object.assign(source, {
      mid,
      flds: rename(source.flds),
      mod: changeTime(source.mod, { created, now }),
    });
    const present = this.present.get(note.guid);
    if (!present) return this.insertNote(note);
    const { id, hasCards } = present;
    if (!hasCards) return { id, outcome: "new", ...this.updateNote(note, present) };
    if (policy === "keepBoth") return this.insertNote({ ...note, guid: this.freshGuid(note.guid) });
    if (policy === "always" || (policy === "ifNewer" && present.mod < note.mod))
      return { id, outcome: "updated", ...this.updateNote(note, present) };
    return { id, outcome: "duplicate", isSame: present.mod === note.mod && present.mid === mid };
  }

  private updateNote(note: NoteRow, present: PresentNote): Pick<TargetNote, "isSame" | "ords"> {
    const updated = this.withOwnParts(note, present);
    this.keepCards(present, updated);
    this.collection.run(updateNote, [...updatedColumns.map((column) => updated[column]), present.id]);
    this.present.set(note.guid, { ...present, mod: updated.mod, mid: updated.mid, hasCards: 1 });
    const ords = this.matchedOrds(note.mid, updated.mid);
    const [theirs, own] = this.notetypesOf(note.mid, updated.mid);
    // In the learner's own note type, a missing card may have no template.
    return { isSame: !theirs || !own || hasAllTemplates(own, theirs, ords), ords };
  }

  private notetypesOf(...ids: readonly NotetypeId[]) {
    return ids.map((id) => this.options.notetypeById.get(id));
  }

  private matchedOrds(from: NotetypeId, to: NotetypeId): TargetNote["ords"] {
    const [fromType, toType] = this.notetypesOf(from, to);
    // The numbers of cloze cards refer to blanks or masks, not to templates.
    if (from === to || !fromType || !toType || hasClozeCards(fromType) || hasClozeCards(toType))
      return undefined;
    const key = `${from} ${to}`;
    const ords = this.matches.get(key) ?? matchTemplates(fromType, toType);
    this.matches.set(key, ords);
    return ords;
  }

  /**
   * Keeps what the learner has added to a note: tags, and fields and templates that the package lacks. Then the
   * note also keeps its type.
   */
  private withOwnParts(note: NoteRow, { id, mid, tags }: PresentNote): NoteRow {
    const merged = { ...note, tags: joinTags([...splitTags(tags), ...splitTags(note.tags)]) };
    const [theirs, own] = this.notetypesOf(note.mid, mid);
    if (!theirs || !own || theirs === own) return merged;
    const matches = matchFields(own, theirs);
    const otherFields = own.flds.filter((field) => !matches.has(field));
    // If the learner has replaced all fields by those of another template, they still have the package's texts.
    const isReplaced = matches.size === 0 && isVersionOf(own, theirs);
    const ords = this.matchedOrds(own.id, theirs.id);
    const otherTemplates = own.tmpls.filter(({ ord }) => !hasTemplate(theirs, ords?.get(ord) ?? ord));
    const keepsType =
      ([...otherFields, ...otherTemplates].some(isOwnPart) && !isReplaced) ||
      (hasAllTemplates(own, theirs, this.matchedOrds(theirs.id, own.id)) &&
        (own.tmpls.length > theirs.tmpls.length ||
          (matches.size === theirs.flds.length && own.flds.length > theirs.flds.length) ||
          (otherFields.length === 0 && isNewer(own, theirs))));
    if (!keepsType) return merged;
    const [texts, ownTexts] = [note.flds, this.fieldsOf(id)].map((flds) => flds.split(fieldSeparator));
    const fields = own.flds.map((field, position) => {
      const match = matches.get(field);
      return (match ? texts![theirs.flds.indexOf(match)] : ownTexts![position]) ?? "";
    });
    return { ...merged, mid, flds: fields.join(fieldSeparator), ...noteSortColumns(fields[0]) };
  }

  /** Adds a card. An existing one keeps its schedule and deck, unless it was studied more in the package. */
  mergeCard(
    source: AnkiCard,
    { id: nid, outcome, isSame, ords }: TargetNote,
  ): { readonly isChanged: boolean; readonly did?: DeckId } {
    const ord = ords?.get(source.ord) ?? source.ord;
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
   * Keeps each card with its template. If the new version lacks a card's blank or template, the card is
   * deleted, or only suspended if it was studied.
   */
  private keepCards({ id, mid }: PresentNote, note: NoteRow) {
    const { notetypeById } = this.options;
    const notetype = notetypeById.get(note.mid);
    if (!notetype) return;
    const ords = this.matchedOrds(mid, note.mid);
    const cards = this.collection
      .rows<Pick<AnkiCard, "id" | "ord" | "reps">>("SELECT id, ord, reps FROM cards WHERE nid = ?", [id])
      .map((card) => {
        const ord = ords?.get(card.ord) ?? card.ord;
        if (ord !== card.ord) this.collection.run("UPDATE cards SET ord = ? WHERE id = ?", [ord, card.id]);
        return { ...card, ord };
      });
    const fields = this.fieldsOf(id).split(fieldSeparator);
    const stored = { notetype: notetypeById.get(mid), fields, cards };
    const { removed } = changedCards(stored, { notetype, fields: note.flds.split(fieldSeparator) });
    for (const card of removed)
      this.collection.run(
        card.reps > 0 ? "UPDATE cards SET queue = -1 WHERE id = ?" : "DELETE FROM cards WHERE id = ?",
        [card.id],
      );
  }

  private fieldsOf(id: NoteId): string {
    return this.collection.rows<NoteRow>("SELECT flds FROM notes WHERE id = ?", [id])[0]!.flds;
  }

  private insertNote(note: NoteRow): TargetNote {
    const { guid, mod, mid, tags } = note;
    const id = this.options.ids.place<NoteId>(safeId(note.id), (id) => {
      const values = noteColumns.map((column) => (column === "id" ? id : note[column]));
      return this.collection.run(insertNote, values) === 1;
    });
    this.present.set(guid, { guid, id, mod, mid, tags, hasCards: 1 });
    return { id, outcome: "new", isSame: true };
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

/** A version that found its id taken has another one, and keeps the package's as `originalId`. */
const isVersionOf = (own: AnkiNotetype, theirs: AnkiNotetype) =>
  !own.preventDeletion && (own.originalId ?? own.id) === (theirs.originalId ?? theirs.id);

/** Whether the learner has changed the package's note type after its author, for example renamed a field. */
const isNewer = (own: AnkiNotetype, theirs: AnkiNotetype) =>
  isVersionOf(own, theirs) && own.mtimeSecs > theirs.mtimeSecs;

const hasTemplate = ({ tmpls }: AnkiNotetype, ord: number) => tmpls.some((template) => template.ord === ord);

const hasAllTemplates = (own: AnkiNotetype, theirs: AnkiNotetype, ords?: ReadonlyMap<number, number>) =>
  own.type === theirs.type && theirs.tmpls.every(({ ord }) => hasTemplate(own, ords?.get(ord) ?? ord));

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
