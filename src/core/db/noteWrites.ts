import type { Text } from "../text/Text";
import { type AnkiCard, ankiCard } from "./AnkiCard";
import { fieldSeparator } from "./AnkiNote";
import type { AnkiNotetype } from "./AnkiNotetype";
import { AnkiNotetypeRepository } from "./AnkiNotetypeRepository";
import { checkDeck, moveItems } from "./batchOperations";
import { collectClozeOrdinals, hasClozeCards } from "./collectClozeOrdinals";
import type { CollectionReader, DatabaseTransaction } from "./engine/AppDatabase";
import { Refusal } from "./engine/DatabaseError";
import { freeId } from "./engine/freeId";
import { inSeconds } from "./engine/inSeconds";
import { insertSql } from "./engine/Table";
import { insertStatement } from "./engine/TableRow";
import type { CardId, DeckId, NoteId, NotetypeId } from "./ids";
import { noteSortColumns } from "./noteSortColumns";
import { cardsTable, notesTable } from "./tables";
import { joinTags } from "./tags";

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
export const noteGone: Text = {
  zh: "这条笔记已被删除。再次保存会将它存为新笔记。",
  en: "This note was deleted meanwhile. Save again to keep it as a new one.",
};

export async function saveNewNote(
  transaction: DatabaseTransaction,
  { notetype, fields, tags, deckId, now }: NoteContent & { deckId: DeckId; now: number },
): Promise<NoteId> {
  const [id] = await Promise.all([
    freeId<NoteId>(transaction, [notesTable], now),
    checkDeck(transaction, deckId),
    storeNotetype(transaction, notetype, now),
  ]);
  const note = insertStatement(notesTable, {
    id,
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
  });
  await transaction.runStatement(note.sql, note.params);
  await addCards(transaction, { nid: id, ords: collectClozeOrdinals(fields, notetype), did: deckId, now });
  return id;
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
  if (!stored) throw new Refusal(noteGone);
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

export async function addCards(
  transaction: DatabaseTransaction,
  { nid, ords, did, now, parts }: NewCards,
): Promise<void> {
  if (ords.length === 0) return;
  const [firstId, lastDue] = await Promise.all([
    freeId<CardId>(transaction, [cardsTable], now + 1, ords.length),
    lastDueOf(transaction, did),
  ]);
  const cards = ords.map((ord, index) =>
    ankiCard({
      id: (firstId + index) as CardId,
      nid,
      did,
      ord,
      mod: inSeconds(now),
      due: lastDue + index + 1,
      ...parts,
    }),
  );
  await transaction.runStatements(
    insertSql(cardsTable, cardColumns),
    cards.map((card) => cardColumns.map((column) => card[column])),
  );
}

const cardColumns = Object.keys(cardsTable.columns) as (keyof AnkiCard)[];

/** The highest `due` of a deck's cards, found without reading them: the index holds them by queue. */
async function lastDueOf(reader: CollectionReader, did: DeckId): Promise<number> {
  const [found] = await reader.runSelect<{ due: number | null }>(
    `WITH RECURSIVE queues (queue) AS (
       SELECT min(queue) FROM cards WHERE did = ?1
       UNION ALL SELECT (SELECT min(queue) FROM cards WHERE did = ?1 AND queue > queues.queue) FROM queues
       WHERE queue IS NOT NULL
     ) SELECT max((SELECT max(due) FROM cards WHERE did = ?1 AND queue = queues.queue)) AS due FROM queues`,
    [did],
  );
  return found?.due ?? 0;
}

/** A note type that was deleted while a note of it was written comes back with the note. */
async function storeNotetype(transaction: DatabaseTransaction, notetype: AnkiNotetype, now: number) {
  const found = await transaction.runSelect("SELECT 1 FROM notetypes WHERE id = ?", [notetype.id]);
  if (found.length === 0) await AnkiNotetypeRepository.addNotetype(transaction, notetype, { now });
}
