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
import { collectClozeOrdinals, hasClozeCards, possibleOrdinals } from "../notetypes/collectClozeOrdinals";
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
  en: "This note has been deleted. Save again to keep it as a new one.",
};

export interface NewNotes {
  readonly notes: readonly NoteContent[];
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

/** Several at once, in their order. They take few messages, however many they are. */
export async function saveNewNotes(
  transaction: DatabaseTransaction,
  { notes, deckId, now }: NewNotes,
): Promise<NoteId[]> {
  const ords = notes.map(({ fields, notetype }) => collectClozeOrdinals(fields, notetype));
  const notetypes = new Map(notes.map(({ notetype }) => [notetype.id, notetype]));
  const place = await findPlace(transaction, {
    did: deckId,
    noteCount: notes.length,
    count: ords.flat().length,
    now,
    mids: [...notetypes.keys()],
  });
  if (!place.hasDeck) throw new Refusal(deckGone);
  const known: NotetypeId[] = JSON.parse(place.notetypes);
  for (const notetype of notetypes.values())
    if (!known.includes(notetype.id))
      await AnkiNotetypeRepository.addNotetype(transaction, notetype, { now });

  const ids = notes.map((_, index) => (place.noteId + index) as NoteId);
  const rows = notes.map(
    ({ notetype, fields, tags }, index): SqlRow<typeof notesTable> => ({
      id: ids[index]!,
      // Two phones may write in the same millisecond, and then share their decks.
      guid: ((now + index) * 1000 + Math.floor(Math.random() * 1000)).toString(36),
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
      place,
    ),
  ]);
  return ids;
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
  const before =
    stored.notetype?.id === notetype.id && !hasClozeCards(notetype) ? stored.notetype : undefined;
  const had = before && collectClozeOrdinals(stored.fields, before);
  const couldHave = before && possibleOrdinals(stored.fields, before);
  const canHave = possibleOrdinals(fields, notetype);
  return {
    added: collectClozeOrdinals(fields, notetype).filter((ord) => !present.has(ord) && !had?.includes(ord)),
    removed: stored.cards.filter(
      ({ ord }) => !canHave.includes(ord) && (couldHave === undefined || couldHave.includes(ord)),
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

export async function addCards(
  transaction: DatabaseTransaction,
  { nid, ords, did, now, parts }: NewCards,
): Promise<void> {
  if (ords.length === 0) return;
  const place = await findPlace(transaction, { did, now, count: ords.length });
  await insertCards(transaction, { cards: ords.map((ord) => ({ nid, ord })), did, now, parts }, place);
}

function insertCards(
  transaction: DatabaseTransaction,
  {
    cards,
    did,
    now,
    parts,
  }: Omit<NewCards, "nid" | "ords"> & { cards: readonly Pick<AnkiCard, "nid" | "ord">[] },
  { cardId, lastDue }: Pick<Place, "cardId" | "lastDue">,
) {
  const usual = ankiCard({ id: cardId, nid: 0 as NoteId, did, ord: 0, mod: inSeconds(now), ...parts });
  const rows = cards.map(({ nid, ord }, index) => ({
    ...usual,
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

interface Place {
  readonly noteId: NoteId;
  readonly cardId: CardId;
  readonly lastDue: number;
  readonly hasDeck: 0 | 1;
  /** Those of the asked ones that the collection has, as JSON. */
  readonly notetypes: string;
}

interface PlaceNeeds {
  readonly did: DeckId;
  /** Of cards. */
  readonly count: number;
  readonly noteCount?: number;
  readonly now: number;
  readonly mids?: readonly NotetypeId[];
}

/** All that a new note or card has to know of the others: asked at once, since every question takes its way. */
async function findPlace(
  reader: CollectionReader,
  { did, count, now, noteCount = 1, mids = [] }: PlaceNeeds,
): Promise<Place> {
  const [place] = await reader.runSelect<Place>(
    `SELECT ${freeIdSql([notesTable], "?1", "?5")} AS noteId, ${freeIdSql([cardsTable], "?1 + 1", "?2")} AS cardId,
       coalesce(${lastDueSql}, 0) AS lastDue,
       EXISTS (SELECT 1 FROM decks WHERE id = ?3) AS hasDeck,
       (SELECT json_group_array(id) FROM notetypes WHERE id IN (SELECT value FROM json_each(?4))) AS notetypes`,
    [now, count, did, JSON.stringify(mids), noteCount],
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
