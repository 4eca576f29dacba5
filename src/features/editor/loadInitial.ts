import { DeckRepository } from "../../core/db/DeckRepository";
import type { CollectionReader } from "../../core/db/engine/AppDatabase";
import type { DeckId, NoteId } from "../../core/db/ids";
import { readStoredNote, type StoredNote } from "../../core/db/notes/noteWrites";
import { type AnkiNotetype, StockKind } from "../../core/db/notetypes/AnkiNotetype";
import { AnkiNotetypeRepository } from "../../core/db/notetypes/AnkiNotetypeRepository";
import { splitTags } from "../../core/db/tags";
import { availableNotetypes } from "./availableNotetypes";
import { type CreateCardState, freshFields } from "./CreateCardState";
import { looksLikeChoice } from "./choiceOptions";
import type { CreateCardParams } from "./pages";

/** Loads the note to edit, or creates a new one. */
export async function loadInitial(
  reader: CollectionReader,
  params: CreateCardParams & { readonly lastDeckId?: DeckId },
): Promise<CreateCardState> {
  const [decks, notetypes, { noteId, deckId }] = await Promise.all([
    DeckRepository.getAllDecks(reader),
    AnkiNotetypeRepository.getAllNotetypes(reader),
    findNote(reader, params),
  ]);
  const stored = noteId && (await readStoredNote(reader, noteId));
  const findDeck = (id: DeckId | undefined) => decks.find((deck) => deck.id === id);
  const selectedDeck = findDeck(params.deckId ?? deckId) ?? findDeck(params.lastDeckId) ?? decks[0];
  if (!stored) {
    const notetype =
      notetypes.find((notetype) => notetype.id === params.notetypeId) ??
      availableNotetypes(notetypes, selectedDeck?.id)[0];
    const fields = notetype ? freshFields(notetype) : [];
    const hasChosenDeck = selectedDeck !== undefined && selectedDeck.id === params.deckId;
    const startDeck = hasChosenDeck ? selectedDeck : (findDeck(notetype?.did) ?? selectedDeck);
    return { selectedDeck: startDeck, hasChosenDeck, selectedNotetype: notetype, fields, tags: [] };
  }
  return {
    noteId,
    stored,
    selectedDeck,
    hasChosenDeck: false,
    selectedNotetype: notetypeOf(stored, notetypes),
    fields: stored.fields,
    tags: splitTags(stored.tags),
  };
}

/** Returns the note of a card, and the deck of that card. */
async function findNote(reader: CollectionReader, { cardId, noteId }: CreateCardParams) {
  // The requested card comes first, because its deck counts. Its note may be missing.
  const [card] = await reader.runSelect<{ nid: NoteId; did: DeckId }>(
    `SELECT nid, did FROM cards WHERE nid = coalesce((SELECT nid FROM cards WHERE id = ?1), ?2)
     ORDER BY id = ?1 DESC, ord, id LIMIT 1`,
    [cardId ?? null, noteId ?? null],
  );
  return { noteId: card?.nid ?? noteId, deckId: card?.did };
}

/**
 * Returns the stored note type, even if another one would fit better: changing it would delete texts and
 * cards. If it is missing, choice questions are recognized by their options.
 */
function notetypeOf(
  { notetype, fields }: StoredNote,
  notetypes: readonly AnkiNotetype[],
): AnkiNotetype | undefined {
  if (notetype || !looksLikeChoice(fields[1], fields[2])) return notetype;
  return availableNotetypes(notetypes, undefined).find(
    (candidate) => candidate.originalStockKind === StockKind.choice,
  );
}
