import type { Text } from "../../text/Text";
import { type AnkiCard, ankiCard } from "../AnkiCard";
import { fieldSeparator } from "../AnkiNote";
import { checkDeck, deckGone, moveItems } from "../batchOperations";
import type { CollectionReader, DatabaseTransaction } from "../engine/AppDatabase";
import { Refusal } from "../engine/DatabaseError";
import { freeIdSql } from "../engine/freeId";
import { inSeconds } from "../engine/inSeconds";
import { insertSql, type SqlRow } from "../engine/Table";
import type { CardId, DeckId, NoteId, NotetypeId } from "../ids";
import { noteSortColumns } from "../noteSortColumns";
import type { AnkiNotetype } from "../notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../notetypes/AnkiNotetypeRepository";
import { collectClozeOrdinals, hasClozeCards } from "../notetypes/collectClozeOrdinals";
import { cardsTable, notesTable } from "../tables";
import { joinTags } from "../tags";

/**
 * How notes and their cards come into the collection and change. Whoever writes some does it through these, inside a
 * transaction of their own.
 */

export interface NoteContent {
  readonly notetype: AnkiNotetype;
  /** In the order of the note type's fields. */
  readonly fields: readonly string[];
  readonly tags: readonly string[];
}

/** The refusal of an edit whose note is no longer there. */
const noteGone: Text = {
  zh: "这条笔记已被删除。再次保存会将它存为新笔记。",
  en: "This note was deleted meanwhile. Save again to keep it as a new one.",
};

export async function saveNewNote(
  transaction: DatabaseTransaction,
  { notetype, fields, tags, deckId, now }: NoteContent & { deckId: DeckId; now: number },
): Promise<NoteId> {
  const ords = collectClozeOrdinals(fields, notetype);
  const place = await findPlace(transaction, { did: deckId, count: ords.length, now, mid: notetype.id });
  if (!place.hasDeck) throw new Refusal(deckGone);
  if (!place.hasNotetype) await AnkiNotetypeRepository.addNotetype(transaction, notetype, { now });
  const note: SqlRow<typeof notesTable> = {
    id: place.noteId,
    // Two phones may write in the same millisecond, and then share their decks.
    guid: (now * 1000 + Math.floor(Math.random() * 1000)).toString(36),
    mid: notetype.id,
    mod: inSeconds(now),
    usn: -1,
    tags: joinTags(tags),
    flds: fields.join(fieldSeparator),
    ...noteSortColumns(fields[0]),
    flags: 0,
    data: "",
  };
  await Promise.all([
    transaction.runStatement(
      insertNote,
      noteColumns.map((column) => note[column]),
    ),
    insertCards(transaction, { nid: place.noteId, ords, did: deckId, now }, place),
  ]);
  return place.noteId;
}

interface EditedNote extends NoteContent {
  readonly id: NoteId;
  /** Where cards that come new go. */
  readonly deckId: DeckId;
  /** The learner chose this deck for the note: its cards move there. Otherwise each stays where it is. */
  readonly movesCards: boolean;
  readonly now: number;
}

/** Changes what was edited and nothing else: cards keep their ids, decks and schedules. */
export async function saveEditedNote(transaction: DatabaseTransaction, note: EditedNote): Promise<void> {
  const { id, notetype, fields, tags, deckId, now } = note;
  const stored = await readStoredNote(transaction, id);
  if (!stored) throw new Refusal(noteGone, "noteGone");
  await Promise.all([checkDeck(transaction, deckId), storeNotetype(transaction, notetype, now)]);

  const isSameFront = stored.fields[0] === fields[0];
  const { sfld, csum } = isSameFront ? stored : noteSortColumns(fields[0]);
  await transaction.runStatement(
    "UPDATE notes SET mid = ?, mod = ?, usn = -1, tags = ?, flds = ?, sfld = ?, csum = ? WHERE id = ?",
    [notetype.id, inSeconds(now), joinTags(tags), fields.join(fieldSeparator), sfld, csum, id],
  );
  const { added, removed } = changedCards(stored, note);
  await addCards(transaction, { nid: id, ords: added, did: deckId, now });
  // Their reviews stay: the learner did them.
  await transaction.runStatements(
    "DELETE FROM cards WHERE id = ?",
    removed.map((card) => [card.id]),
  );
  if (note.movesCards) await moveItems(transaction, { notes: [id] }, { to: deckId, now });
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
 * Which cards an edit adds and which it takes away. Blanks, masks and another note type decide over all of them.
 * Otherwise only what the edit has changed counts: a card that the learner removed stays away.
 */
export function changedCards<Card extends StoredNote["cards"][number]>(
  stored: Pick<StoredNote, "notetype" | "fields"> & { readonly cards: readonly Card[] },
  { notetype, fields }: Pick<NoteContent, "notetype" | "fields">,
): { added: number[]; removed: Card[] } {
  const present = new Set(stored.cards.map((card) => card.ord));
  const wanted = collectClozeOrdinals(fields, notetype);
  const before =
    stored.notetype?.id === notetype.id && !hasClozeCards(notetype)
      ? collectClozeOrdinals(stored.fields, stored.notetype)
      : undefined;
  return {
    added: wanted.filter((ord) => !present.has(ord) && !before?.includes(ord)),
    removed: stored.cards.filter(
      ({ ord }) => !wanted.includes(ord) && (before === undefined || before.includes(ord)),
    ),
  };
}

interface NewCards {
  readonly nid: NoteId;
  readonly ords: readonly number[];
  readonly did: DeckId;
  readonly now: number;
  /** Where they differ from other new cards. Unless it says when they are due, they come behind all others of the deck. */
  readonly parts?: Partial<AnkiCard>;
}

export async function addCards(transaction: DatabaseTransaction, cards: NewCards): Promise<void> {
  const { ords, did, now } = cards;
  if (ords.length > 0)
    await insertCards(transaction, cards, await findPlace(transaction, { did, now, count: ords.length }));
}

function insertCards(
  transaction: DatabaseTransaction,
  { nid, ords, did, now, parts }: NewCards,
  { cardId, lastDue }: Pick<Place, "cardId" | "lastDue">,
) {
  const cards = ords.map((ord, index) =>
    ankiCard({
      id: (cardId + index) as CardId,
      nid,
      did,
      ord,
      mod: inSeconds(now),
      due: lastDue + index + 1,
      ...parts,
    }),
  );
  return transaction.runStatements(
    insertCard,
    cards.map((card) => cardColumns.map((column) => card[column])),
  );
}

const noteColumns = Object.keys(notesTable.columns) as (keyof typeof notesTable.columns)[];
const insertNote = insertSql(notesTable, noteColumns);
const cardColumns = Object.keys(cardsTable.columns) as (keyof AnkiCard)[];
const insertCard = insertSql(cardsTable, cardColumns);

interface Place {
  readonly noteId: NoteId;
  readonly cardId: CardId;
  readonly lastDue: number;
  readonly hasDeck: 0 | 1;
  readonly hasNotetype: 0 | 1;
}

/** All that a new note or card has to know of the others: asked at once, since every question takes its way. */
async function findPlace(
  reader: CollectionReader,
  { did, count, now, mid = 0 }: { did: DeckId; count: number; now: number; mid?: number },
): Promise<Place> {
  const [place] = await reader.runSelect<Place>(
    `SELECT ${freeIdSql([notesTable], "?1")} AS noteId, ${freeIdSql([cardsTable], "?1 + 1", "?2")} AS cardId,
       coalesce(${lastDueSql}, 0) AS lastDue,
       EXISTS (SELECT 1 FROM decks WHERE id = ?3) AS hasDeck,
       EXISTS (SELECT 1 FROM notetypes WHERE id = ?4) AS hasNotetype`,
    [now, count, did, mid],
  );
  return place!;
}

/** The highest `due` of a deck's cards, found without reading them: the index holds them by queue. */
const lastDueSql = `(
  WITH RECURSIVE queues (queue) AS (
    SELECT min(queue) FROM cards WHERE did = ?3
    UNION ALL SELECT (SELECT min(queue) FROM cards WHERE did = ?3 AND queue > queues.queue) FROM queues
    WHERE queue IS NOT NULL
  ) SELECT max((SELECT max(due) FROM cards WHERE did = ?3 AND queue = queues.queue)) FROM queues)`;

/** A note type that was deleted while a note of it was written comes back with the note. */
async function storeNotetype(transaction: DatabaseTransaction, notetype: AnkiNotetype, now: number) {
  const found = await transaction.runSelect("SELECT 1 FROM notetypes WHERE id = ?", [notetype.id]);
  if (found.length === 0) await AnkiNotetypeRepository.addNotetype(transaction, notetype, { now });
}
