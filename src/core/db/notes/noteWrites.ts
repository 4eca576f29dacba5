import type { Text } from "../../text/Text";
import { type AnkiCard, ankiCard } from "../AnkiCard";
import { fieldSeparator } from "../AnkiNote";
import { checkDeck, deckGone, moveItems, setTags } from "../batchOperations";
import type { CollectionReader, DatabaseTransaction } from "../engine/AppDatabase";
import { Refusal } from "../engine/DatabaseError";
import { freeIdSql } from "../engine/freeId";
import { inSeconds } from "../engine/inSeconds";
import { insertSql, type SqlRow } from "../engine/Table";
import type { CardId, DeckId, NoteId, NotetypeId } from "../ids";
import { noteSortColumns } from "../noteSortColumns";
import type { AnkiNotetype } from "../notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../notetypes/AnkiNotetypeRepository";
import { collectClozeOrdinals, hasClozeCards, possibleOrdinals } from "../notetypes/collectClozeOrdinals";
import { fieldOrigins } from "../notetypes/fieldOrigins";
import { cardsTable, notesTable } from "../tables";
import { joinTags } from "../tags";

/** Creates and changes notes with their cards. Writes need a transaction. */

export interface NoteContent {
  readonly notetype: AnkiNotetype;
  /** In the order of the note type's fields. */
  readonly fields: readonly string[];
  readonly tags: readonly string[];
}

/** Shown if an edited note was deleted meanwhile. */
const noteGone: Text = {
  zh: "这条笔记已被删除。再次保存会将它存为新笔记。",
  en: "This note has been deleted. Save again to keep it as a new one.",
};

interface NewNote extends NoteContent {
  /** Identifies the note, also in the collections of others. By default, it is random. */
  readonly guid?: string;
}

export interface NewNotes {
  readonly notes: readonly NewNote[];
  readonly deckId: DeckId;
  readonly now: number;
}

export async function saveNewNote(
  transaction: DatabaseTransaction,
  { deckId, now, ...note }: NoteContent & Omit<NewNotes, "notes">,
): Promise<NoteId> {
  const [id] = await saveNewNotes(transaction, { notes: [note], deckId, now });
  return id!;
}

/** Saves several notes at once. How many messages this takes depends on their note types, not on their number. */
export async function saveNewNotes(
  transaction: DatabaseTransaction,
  { notes: written, deckId, now }: NewNotes,
): Promise<NoteId[]> {
  const notetypes = new Map<NotetypeId, AnkiNotetype>();
  for (const { notetype } of written)
    if (!notetypes.has(notetype.id))
      notetypes.set(notetype.id, await storedNotetype(transaction, notetype, now));
  const notes = written.map((note) => forNotetype(note, notetypes.get(note.notetype.id)!));
  const ords = notes.map(({ fields, notetype }) => collectClozeOrdinals(fields, notetype));
  const info = await readInsertInfo(transaction, {
    did: deckId,
    noteCount: notes.length,
    cardCount: ords.flat().length,
    now,
  });
  if (!info.hasDeck) throw new Refusal(deckGone);

  const ids = notes.map((_, index) => (info.noteId + index) as NoteId);
  const rows = notes.map(
    ({ notetype, fields, tags, guid }, index): SqlRow<typeof notesTable> => ({
      id: ids[index]!,
      // Random, since two phones may write in the same millisecond, and their decks may be merged later.
      guid: guid ?? ((now + index) * 1000 + Math.floor(Math.random() * 1000)).toString(36),
      mid: notetype.id,
      mod: inSeconds(now),
      usn: -1,
      tags: joinTags(tags),
      flds: fields.join(fieldSeparator),
      ...noteSortColumns(fields[0]),
      flags: 0,
      data: "",
    }),
  );
  await Promise.all([
    transaction.runStatements(
      insertNote,
      rows.map((note) => noteColumns.map((column) => note[column])),
    ),
    insertCards(
      transaction,
      {
        cards: ids.flatMap((nid, index) => ords[index]!.map((ord) => ({ nid, ord }))),
        did: deckId,
        now,
      },
      info,
    ),
  ]);
  return ids;
}

interface EditedNote extends NoteContent {
  readonly id: NoteId;
  /** The deck for new cards. */
  readonly deckId: DeckId;
  /**
   * Whether the learner chose another deck, and all cards move there. If false, each card stays in its deck.
   */
  readonly movesCards: boolean;
  readonly now: number;
}

/** Saves an edited note. Its cards keep their ids, decks and schedules. */
export async function saveEditedNote(transaction: DatabaseTransaction, written: EditedNote): Promise<void> {
  const { id, tags, deckId, now } = written;
  const stored = await readStoredNote(transaction, id);
  if (!stored) throw new Refusal(noteGone, "noteGone");
  await checkDeck(transaction, deckId);
  const isSameType = stored.notetype?.id === written.notetype.id;
  const notetype = isSameType ? stored.notetype : await storedNotetype(transaction, written.notetype, now);
  const note = forNotetype(written, notetype, isSameType ? stored.fields : []);
  const { fields } = note;

  const texts = fields.join(fieldSeparator);
  if (isSameType && texts === stored.fields.join(fieldSeparator)) {
    await setTags(transaction, { notes: [id] }, { tags, isAddMode: false });
  } else {
    const isSameFront = stored.fields[0] === fields[0];
    const { sfld, csum } = isSameFront ? stored : noteSortColumns(fields[0]);
    // `data` keeps the texts from before the first edit, so that a deck update can tell what its author has changed.
    await transaction.runStatement(
      `UPDATE notes SET mid = ?, mod = ?, usn = -1, tags = ?, data = iif(data = '', flds, data), flds = ?, sfld = ?,
         csum = ? WHERE id = ?`,
      [notetype.id, inSeconds(now), joinTags(tags), texts, sfld, csum, id],
    );
  }
  const { added, removed, restored } = changedCards(stored, note);
  await addCards(transaction, { nid: id, ords: added, did: deckId, now });
  await transaction.runStatements(
    restoreCard,
    restored.map((card) => [card.id]),
  );
  // Their review log stays, since statistics need it.
  await transaction.runStatements(
    "DELETE FROM cards WHERE id = ?",
    removed.map((card) => [card.id]),
  );
  if (written.movesCards) await moveItems(transaction, { notes: [id] }, { to: deckId, now });
}

export interface StoredNote {
  readonly notetype: AnkiNotetype | undefined;
  readonly fields: readonly string[];
  readonly tags: string;
  readonly sfld: string;
  readonly csum: number;
  readonly cards: readonly { readonly id: CardId; readonly ord: number }[];
}

export async function readStoredNote(reader: CollectionReader, id: NoteId): Promise<StoredNote | undefined> {
  const [notes, cards] = await Promise.all([
    reader.runSelect<{ mid: NotetypeId; flds: string; tags: string; sfld: string; csum: number }>(
      "SELECT mid, flds, tags, sfld, csum FROM notes WHERE id = ?",
      [id],
    ),
    reader.runSelect<{ id: CardId; ord: number }>("SELECT id, ord FROM cards WHERE nid = ?", [id]),
  ]);
  const [note] = notes;
  if (!note) return undefined;
  const notetype = await AnkiNotetypeRepository.getNotetypeById(reader, note.mid);
  return { ...note, notetype, fields: note.flds.split(fieldSeparator), cards };
}

/**
 * Which cards an edit adds and removes. For cloze notes, masks and a changed note type, the new content
 * decides. Otherwise only what the edit changed counts, so that cards which the learner has deleted do not
 * return. If the learner has deleted all of them, saving the note creates them again.
 *
 * A deck update suspends studied cards whose blank its author has removed. They are restored once the blank returns.
 */
export function changedCards<Card extends StoredNote["cards"][number]>(
  stored: Pick<StoredNote, "notetype" | "fields"> & { readonly cards: readonly Card[] },
  { notetype, fields }: Pick<NoteContent, "notetype" | "fields">,
): { added: number[]; removed: Card[]; restored: Card[] } {
  const present = new Set(stored.cards.map((card) => card.ord));
  const before = stored.notetype?.id === notetype.id ? stored.notetype : undefined;
  const isByContent = !before || hasClozeCards(notetype);
  const ordsBefore =
    isByContent || stored.cards.length === 0 ? undefined : collectClozeOrdinals(stored.fields, before);
  const possibleBefore = before && possibleOrdinals(stored.fields, before);
  const possibleNow = possibleOrdinals(fields, notetype);
  return {
    added: collectClozeOrdinals(fields, notetype).filter(
      (ord) => !present.has(ord) && !ordsBefore?.includes(ord),
    ),
    removed: stored.cards.filter(
      ({ ord }) => !possibleNow.includes(ord) && (isByContent || possibleBefore?.includes(ord)),
    ),
    restored: stored.cards.filter(
      ({ ord }) => possibleNow.includes(ord) && possibleBefore?.includes(ord) === false,
    ),
  };
}

export const restoreCard = "UPDATE cards SET queue = type WHERE id = ? AND queue = -1";

interface NewCards {
  readonly nid: NoteId;
  readonly ords: readonly number[];
  readonly did: DeckId;
  readonly now: number;
  /**
   * Values that differ from those of a new card. By default, new cards are due after all others of the deck.
   */
  readonly parts?: Partial<AnkiCard>;
}

export async function addCards(
  transaction: DatabaseTransaction,
  { nid, ords, did, now, parts }: NewCards,
): Promise<void> {
  if (ords.length === 0) return;
  const info = await readInsertInfo(transaction, { did, now, cardCount: ords.length });
  await insertCards(transaction, { cards: ords.map((ord) => ({ nid, ord })), did, now, parts }, info);
}

function insertCards(
  transaction: DatabaseTransaction,
  {
    cards,
    did,
    now,
    parts,
  }: Omit<NewCards, "nid" | "ords"> & { cards: readonly Pick<AnkiCard, "nid" | "ord">[] },
  { cardId, lastDue }: Pick<InsertInfo, "cardId" | "lastDue">,
) {
  const defaults = ankiCard({ id: cardId, nid: 0 as NoteId, did, ord: 0, mod: inSeconds(now), ...parts });
  const rows = cards.map(({ nid, ord }, index) => ({
    ...defaults,
    id: (cardId + index) as CardId,
    nid,
    ord,
    due: parts?.due ?? lastDue + index + 1,
  }));
  return transaction.runStatements(
    insertCard,
    rows.map((card) => cardColumns.map((column) => card[column])),
  );
}

const noteColumns = Object.keys(notesTable.columns) as (keyof typeof notesTable.columns)[];
const insertNote = insertSql(notesTable, noteColumns);
const cardColumns = Object.keys(cardsTable.columns) as (keyof AnkiCard)[];
const insertCard = insertSql(cardsTable, cardColumns);

interface InsertInfo {
  readonly noteId: NoteId;
  readonly cardId: CardId;
  readonly lastDue: number;
  readonly hasDeck: 0 | 1;
}

interface InsertRequest {
  readonly did: DeckId;
  readonly cardCount: number;
  readonly noteCount?: number;
  readonly now: number;
}

/**
 * Reads all that is needed for new notes and cards in one query, since each message to the worker costs time.
 */
async function readInsertInfo(
  reader: CollectionReader,
  { did, cardCount, now, noteCount = 1 }: InsertRequest,
): Promise<InsertInfo> {
  const [info] = await reader.runSelect<InsertInfo>(
    `SELECT ${freeIdSql([notesTable], "?1", "?4")} AS noteId, ${freeIdSql([cardsTable], "?1 + 1", "?2")} AS cardId,
       coalesce(${lastDueSql}, 0) AS lastDue,
       EXISTS (SELECT 1 FROM decks WHERE id = ?3) AS hasDeck`,
    [now, cardCount, did, noteCount],
  );
  return info!;
}

/** The highest `due` of a deck's cards. It is read per queue, so that SQLite only needs the index. */
const lastDueSql = `(
  WITH RECURSIVE queues (queue) AS (
    SELECT min(queue) FROM cards WHERE did = ?3
    UNION ALL SELECT (SELECT min(queue) FROM cards WHERE did = ?3 AND queue > queues.queue) FROM queues
    WHERE queue IS NOT NULL
  ) SELECT max((SELECT max(due) FROM cards WHERE did = ?3 AND queue = queues.queue)) FROM queues)`;

/** Returns the note type as it is now. Restores it if it was deleted while the note was edited. */
const storedNotetype = async (transaction: DatabaseTransaction, notetype: AnkiNotetype, now: number) =>
  (await AnkiNotetypeRepository.getNotetypeById(transaction, notetype.id)) ??
  AnkiNotetypeRepository.addNotetype(transaction, notetype, { now });

/**
 * Puts the texts into the fields that the note type has now. A deck update may have moved them while the learner was
 * writing. Fields that it has added keep their stored texts.
 */
function forNotetype<Note extends NoteContent>(
  note: Note,
  notetype: AnkiNotetype,
  storedFields: readonly string[] = [],
): Note {
  const origins = fieldOrigins(note.notetype.flds, notetype.flds);
  const isUnchanged =
    note.notetype.flds.length === origins.length && origins.every((origin, position) => origin === position);
  const texts = isUnchanged
    ? note.fields
    : origins.map((origin = -1, position) => note.fields[origin] ?? storedFields[position] ?? "");
  // PDFs may encode "ffl" as this invisible character. Pasted from there, it would move the texts after it.
  const fields = texts.map((text) => text.replaceAll(fieldSeparator, ""));
  return { ...note, notetype, fields };
}
